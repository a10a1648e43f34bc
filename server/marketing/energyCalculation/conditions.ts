/*
 * Serves the calls about conditions: listing, saving, renaming and deleting them, storing a route
 * screenshot and showing the calculation history. A submitted form passes through conditionFrom,
 * which refuses bad input and otherwise returns the values to store, so the save and update
 * handlers share one set of checks. Updating and renaming require the caller's own condition,
 * while deleting starts from the conditions the caller can see and removes more for the owner than
 * for a colleague. Results and usages refer to a condition by its id, so changing or deleting a
 * condition also has to bring those records into line.
 */
import { isEqual, omit, uniq } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  conditionsByName,
  deleteHistoryCondtion,
  deleteHistoryCondtionTruck,
  getHistorycondition,
  mixedRoad,
  ownConditions,
  saveCondition,
  taskResults,
  trips,
  updateCondition,
  updateCondtionName,
  uploadMapScreenshot,
  type ConditionFigures,
  type ConditionName,
  type ConditionRecord,
  type Pair,
} from '@/api/marketing/energyCalculation'
import { checkTrip, editedRoad, savedRoad } from '@/api/marketing/mixedRoads'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { saveUpload } from '@server/core/files'
import { finds } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { countries, flagOf, truckOf } from './catalogue'
import {
  conditions,
  validResults,
  measurementsOf,
  ownCondition,
  seenConditions,
  results,
  resultsOf,
  usages,
  type Condition,
} from './records'

/** Returns a function that shows a condition as the caller sees it. */
const conditionRecord =
  (call: Call) =>
  (condition: Stored<Condition>): ConditionRecord => ({
    ...omit(condition, ['memberId', 'orgId', 'createTime']),
    flag: flagOf(condition.country, call),
    isOwner: condition.memberId === call.member.id,
  })

serve(ownConditions, salesForce, (_, call) =>
  seenConditions(call)
    .all(one => one.memberId === call.member.id)
    .map(conditionRecord(call)),
)
// The caller's own conditions come first: a colleague's may have the same name, and the page takes the first match.
serve(conditionsByName, salesForce, ({ name }, call) =>
  seenConditions(call)
    .all(one => finds(name, one.name))
    .map(conditionRecord(call))
    .sort((a, b) => Number(b.isOwner) - Number(a.isOwner)),
)

/**
 * Names are unique per member, so colleagues may use the same one. The id leaves the condition
 * being edited out of the search; without an id, every condition of the member counts.
 */
function checkName({ name, customer, start, dest }: ConditionName, { member }: Call, id?: number) {
  refuseUnless(
    [name, customer, start, dest].every(part => part.trim()),
    '请填写客户名称、出发地和目的地',
  )
  refuseUnless(
    !conditions.find(one => one.memberId === member.id && one.name === name && one.id !== id),
    '已有同名工况，请换一个名称',
  )
}

/**
 * Null is not in the list, so a road or segment whose type was never chosen fails the check; the
 * exclamation mark just satisfies the type checker.
 */
const isRoadType = (type: number | null) => [1, 2, 3, 4, 5, 6].includes(type!)

/** The condition to store for a form, which is refused if something is wrong. */
function conditionFrom(record: ConditionRecord, call: Call) {
  const given = omit(record, ['id', 'isOwner'])
  checkName(given, call, record.id)
  const country = countries.find(({ name }) => name === given.country)
  refuseUnless(country, '请选择国家')
  refuseUnless(given.logo, '请上传公司标志')
  refuseUnless(
    [1, 2].includes(given.trailerType) && [0, 1].includes(given.rtSameRoad),
    '请选择挂车数量和往返路线',
  )
  // The measurements and the country's currency fields are spread after the form, so they win over
  // values that the client sent under the same keys.
  const condition = {
    ...given,
    ...measurementsOf(given, call.org.id),
    symbol: country.symbol,
    currenciesName: country.currenciesName,
  }
  for (const trip of trips) {
    const road = given[`${trip}PavementCondition`]
    // A missing factor becomes -1 and fails the check below, while 0 is allowed. Fractions such as
    // 10.5 pass too, as drive cuts off the decimals.
    const smoothing = given[`${trip}GpxSmoothfactor`] ?? -1
    // A limit such as "-5~8" gives -5 and 8. Without the "~" the second value is undefined, and
    // every comparison with it is false, so the form is refused.
    const [lowest, highest] = given[`${trip}GpxSlopeLimit`].split('~').map(Number)
    refuseUnless(given[`${trip}TotalWeight`]! > 0, '货重必须大于0')
    // Compared with null because 0 degrees is a valid temperature.
    refuseUnless(given[`${trip}AtmosphereTemperature`] !== null, '请输入气温')
    // The direction is a factor: drive multiplies the wind speed by it and subtracts the product
    // from the truck's speed, so 1 lowers the air resistance and -1 raises it.
    refuseUnless(
      (given[`${trip}WindSpeed`] ?? -1) >= 0 && [1, 0, -1].includes(given[`${trip}WindDirection`]!),
      '请填写风速和风向',
    )
    refuseUnless(
      smoothing > -1 && smoothing < 11 && lowest >= -20 && lowest < highest && highest <= 20,
      '请检查路谱参数',
    )
    refuseUnless(road === mixedRoad || isRoadType(road), '请选择路况')
    // Segments left over from an earlier choice of mixed road are dropped, so they are neither
    // stored nor compared by demandsOf.
    if (road !== mixedRoad) condition[`${trip}MixedDetails`] = []
    else {
      const segments = given[`${trip}MixedDetails`]
      // This length comes from the merged condition, not directly from the form, so the segments
      // are checked against the same mileage that is stored.
      const length = condition[`${trip}Mileage`]
      refuseUnless(
        segments.every(one => isRoadType(one.pavementCondition)) && checkTrip(editedRoad(segments), length),
        '请检查混合路况：每段须填写完整、不超出全程且互不重叠',
      )
      condition[`${trip}MixedDetails`] = savedRoad(editedRoad(segments), length)
    }
  }
  // Both bounds are excluded: 49.9 passes, 50 and -50 don't. The loop has already refused null,
  // which Math.abs would turn into 0.
  refuseUnless(Math.abs(given.backAtmosphereTemperature!) < 50, '返程气温应大于 -50 且小于 50')
  return condition as typeof condition & ConditionFigures
}

const ownersOnly = '只能修改自己创建的工况'

// The id is cleared because a form copied from an existing condition may still carry one.
// checkName would then skip the source condition and accept a second one of the same name.
serve(saveCondition, salesForce, (given, call) => {
  const condition = conditionFrom({ ...given, id: undefined }, call)
  return conditions.insert({
    ...condition,
    memberId: call.member.id,
    orgId: call.org.id,
    createTime: nowText(),
  }).id
})

/** The values of a condition on which a truck's energy depends. */
const demandsOf = (condition: Condition) => [
  condition.trailerType,
  ...trips.flatMap(trip => [
    condition[`${trip}TotalWeight`],
    condition[`${trip}AtmosphereTemperature`],
    condition[`${trip}WindSpeed`],
    condition[`${trip}WindDirection`],
    condition[`${trip}PavementCondition`],
    condition[`${trip}MixedDetails`],
    condition[`${trip}Gpx`],
    condition[`${trip}GpxSmoothfactor`],
    condition[`${trip}GpxSlopeLimit`],
  ]),
]

// The form is checked before anything is written, so a refused update leaves both the condition
// and its results as they were.
serve(updateCondition, salesForce, (given, call) => {
  const before = ownCondition(given.id, call, ownersOnly)
  const after = conditions.update(before.id, conditionFrom(given, call))
  // The comparison is deep because the mixed road is a list. A new logo or customer name ends here
  // and keeps the results.
  if (isEqual(demandsOf(before), demandsOf(after))) return
  // Results about costs keep their prices. Their figures from the route are 0 until the route is calculated again.
  const ofRoute = {
    tco: {
      electricOutMileage: 0,
      electricBackMileage: 0,
      electricOutEnergyConsumption: 0,
      electricBackEnergyConsumption: 0,
    },
    payback: { lineTotalMileage: 0, energyConsumption: 0 },
  }
  // This covers the results for each truck of the condition. Where no costs or payback exist, the
  // guard keeps them absent instead of creating a record with nothing but zeros.
  for (const { id, tco, payback } of results.all(one => one.conditionId === before.id))
    results.update(id, {
      prediction: undefined,
      stops: undefined,
      tco: tco && { ...tco, ...ofRoute.tco },
      payback: payback && { ...payback, ...ofRoute.payback },
    })
})
serve(updateCondtionName, salesForce, ({ id, ...name }, call) => {
  ownCondition(id, call, ownersOnly)
  checkName(name, call, id)
  conditions.update(id, name)
})

serve(uploadMapScreenshot, salesForce, async ({ data }, { org }) => {
  const content = Buffer.from(data.replace('data:image/png;base64,', ''), 'base64')
  // Bytes 1 to 3 of a PNG file spell its name. The check also catches broken base64, which
  // Buffer.from decodes without throwing.
  refuseUnless(content.toString('latin1', 1, 4) === 'PNG', '截图不是PNG图片')
  return (await saveUpload(new File([content], '路线图.png'), { orgId: org.id })).address
})

/**
 * Predictions and stops are calculated as tasks, so they count once their result is done; costs
 * and payback count as soon as they exist.
 */
function historyTruck(pair: Pair) {
  const { modelId, name } = truckOf(pair.vehicleModel)
  const { prediction, stops, tco, payback } = validResults(resultsOf(pair))
  return {
    modelId,
    name,
    isEcp: prediction?.result === taskResults.done,
    isErpp: stops?.result === taskResults.done,
    isTco: !!tco,
    isBcc: !!payback,
  }
}

serve(getHistorycondition, salesForce, (_, call) => {
  const used = usages.all(one => one.memberId === call.member.id)
  const own = conditions.all(one => one.memberId === call.member.id)
  // uniq compares by reference, so a condition that is both owned and used appears once only if
  // the store returns the same object from all and get.
  return uniq([...own, ...used.map(one => conditions.get(one.conditionId)!)]).map(
    ({ id, name, createTime }) => ({
      id,
      name,
      createTime,
      vmList: used.filter(one => one.conditionId === id).map(historyTruck),
    }),
  )
})

const isOwner = ({ memberId }: Condition, { member }: Call) => memberId === member.id

/** Deletes the calculations for a condition, with one truck or with all. */
function deleteCalculations(condition: Stored<Condition>, call: Call, vehicleModel?: string) {
  const isMeant = (one: Pair) =>
    one.conditionId === condition.id && (!vehicleModel || one.vehicleModel === vehicleModel)
  // The owner clears the usages of all members, a colleague just their own. The results are
  // shared, so they go only when the owner deletes.
  for (const { id, memberId } of usages.all(isMeant))
    if (isOwner(condition, call) || memberId === call.member.id) usages.remove(id)
  if (isOwner(condition, call)) for (const { id } of results.all(isMeant)) results.remove(id)
}

serve(deleteHistoryCondtion, salesForce, ({ conditionId }, call) => {
  const condition = seenConditions(call).need(conditionId)
  deleteCalculations(condition, call)
  // By now no member's usage refers to this condition any more, which getHistorycondition relies
  // on when it looks up the condition of a usage.
  if (isOwner(condition, call)) conditions.remove(condition.id)
})
serve(deleteHistoryCondtionTruck, salesForce, ({ conditionId, vehicleModel }, call) => {
  deleteCalculations(seenConditions(call).need(conditionId), call, vehicleModel)
})
