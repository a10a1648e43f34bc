/*
 * Serves the energy and cost calculations for a pair of route condition and vehicle model. Each
 * pair has one record of results, with a part each for prediction, stops, cost comparison and
 * payback, and a new calculation replaces its part. Costs and payback are worked out at once.
 * Prediction and stops are stored as running under a task id, and finishTask fills them in later,
 * while the queries return whatever is stored by then.
 */
import { salesForce } from '@/api/audience'
import {
  investmentPaybackForecast,
  investmentPaybackResultGet,
  investmentPaybackTaxRateGet,
  paybackFault,
  paybackFieldNames,
  positiveTcoFields,
  predictionForecast,
  predictionQuery,
  replenishmentForecast,
  replenishmentQuery,
  saveReplenishmentImage,
  taskResults,
  tcoForecast,
  tcoHistory,
  tcoQuery,
  temperatureChecks,
  type Pair,
} from '@/api/marketing/energyCalculation'
import sceneEnergy from '@/locale/sceneEnergy/zh-Hans'
import { nowText } from '@server/core/clock'
import { translated } from '@server/core/english'
import { storedFile } from '@server/core/files'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { newSecret } from '@server/core/secret'
import { serve, type Call } from '@server/core/serve'
import { slowWork } from '@server/core/slowWork'
import { truckOf } from './catalogue'
import { planStops, predict } from './driving'
import { compareCosts, defaultTaxRates, payBack } from './money'
import {
  conditions,
  validResults,
  storeResults,
  ownCondition,
  seenConditions,
  results,
  resultsOf,
  type Results,
} from './records'

/** Returns a function for the latest result of a kind, as a list, with the condition's present name. */
const latestResult =
  <Kind extends keyof Results>(kind: Kind) =>
  (pair: Pair, call: Call) => {
    // The condition is looked up among those the caller can see before any result is read. Its
    // name is laid over the result, so a renamed condition shows its new name with old figures.
    const conditionName = seenConditions(call).need(pair.conditionId).name
    const result: Results[Kind] = resultsOf(pair)?.[kind]
    return result ? [{ ...result, conditionName }] : []
  }

serve(predictionQuery, salesForce, latestResult('prediction'))
serve(replenishmentQuery, salesForce, latestResult('stops'))
serve(tcoQuery, salesForce, latestResult('tco'))
serve(investmentPaybackResultGet, salesForce, latestResult('payback'))

/** Ends a task after a while. Nothing is stored if the task has been deleted or started anew. */
const finishTask = slowWork<Pair & { taskId: string }>('routeCalculation', 4, ({ taskId, ...pair }) => {
  // Read again when the task ends, since the record may have changed or gone in the meantime.
  const kept = resultsOf(pair)
  if (!kept) return
  const condition = conditions.get(pair.conditionId)!
  const truck = truckOf(pair.vehicleModel)
  const { prediction, stops } = kept
  // A second start stores a new id, so the first task finds no match and leaves the newer one
  // alone. The prediction is replaced as a whole, which also removes the running mark.
  if (prediction?.taskId === taskId) results.update(kept.id, { prediction: predict(condition, truck) })
  // The stops keep what the user entered and gain the plan; the id is cleared because the task is
  // over.
  if (stops?.taskId === taskId)
    results.update(kept.id, { stops: { ...stops, ...planStops(condition, truck, stops), taskId: undefined } })
})

/**
 * The work is scheduled before the caller has stored the returned id. It must therefore not run at
 * once, or it would find no matching task and the result would stay running.
 */
function startTask({ conditionId, vehicleModel }: Pair) {
  const taskId = newSecret()
  finishTask({ conditionId, vehicleModel, taskId })
  return { result: taskResults.running, taskId }
}

serve(predictionForecast, salesForce, (pair, call) => {
  // Called for its check alone. Seeing a condition is enough for a prediction, while the other
  // calculations ask for one's own.
  seenConditions(call).need(pair.conditionId)
  storeResults(pair, { prediction: startTask(pair) }, call)
})

serve(replenishmentForecast, salesForce, (given, call) => {
  const { outMileage } = ownCondition(given.conditionId, call)
  const tooFar = `${translated(call.http, '指定补能点超出了路线，去程全长')}${outMileage}km`
  refuseWrong(temperatureChecks(given.regionalExtremeTemperature, key => sceneEnergy[key]))
  // Points of type 0, the default, must lie strictly within the route: with 300 km, 0 and 300 are
  // refused and 299 passes. Other types skip both checks.
  const refuelPointList = given.refuelPointList.map(({ name, distance, type = 0 }) => {
    refuseUnless(type || distance! > 0, sceneEnergy.distanceGreaterThan0)
    refuseUnless(type || distance! < outMileage, tooFar)
    return { name, distance, type, isPreset: 1 }
  })
  // The order matters: the checked points replace the given ones, and the running mark comes last.
  storeResults(given, { stops: { ...given, refuelPointList, ...startTask(given) } }, call)
})

serve(saveReplenishmentImage, salesForce, ({ routePic, ...pair }, call) => {
  ownCondition(pair.conditionId, call)
  const stops = resultsOf(pair)?.stops
  // A picture belongs to a finished plan. While a task runs there is none to show.
  refuseUnless(stops?.result === taskResults.done, '请先完成补能规划')
  refuseUnless(storedFile(routePic)?.orgId === call.org.id, '截图不存在')
  storeResults(pair, { stops: { ...stops, routePic } }, call)
})

serve(tcoForecast, salesForce, (given, call) => {
  ownCondition(given.conditionId, call)
  const figures = [...positiveTcoFields, 'oilOutMileage', 'oilBackMileage'] as const
  // A missing figure fails as well, since undefined > 0 is false. Only the carbon benefit may be
  // 0.
  refuseUnless(
    figures.every(field => given[field] > 0) && given.carbonIntegralBenefit >= 0,
    sceneEnergy.numberGreaterThan0,
  )
  refuseUnless(given.yearWorkDays <= 365, sceneEnergy.yearWorkdaysLessThan365)
  refuseUnless(given.currenciesName, '请选择币种')
  const tco = { ...compareCosts(given), ecTime: nowText() }
  storeResults(given, { tco }, call)
  return tco
})

serve(tcoHistory, salesForce, ({ conditionId }, call) => {
  seenConditions(call).need(conditionId)
  const calculated = results
    .all(one => one.conditionId === conditionId)
    .flatMap(one => validResults(one).tco ?? [])
  // flatMap has made a new array, so sorting in place doesn't touch the records. The latest
  // calculation comes first.
  return calculated.sort((a, b) => b.ecTime.localeCompare(a.ecTime))
})

serve(investmentPaybackTaxRateGet, salesForce, () => defaultTaxRates)

serve(investmentPaybackForecast, salesForce, (given, call) => {
  ownCondition(given.conditionId, call)
  for (const field of paybackFieldNames) {
    const fault = paybackFault(field, given[field], key => sceneEnergy[key])
    // A fault of the field's own rule is reported before the general one about negative amounts.
    refuseUnless(!fault && given[field] >= 0, fault ?? '金额不能小于0')
  }
  refuseUnless(given.currenciesName, '请选择币种')
  const payback = payBack(given)
  // The input is stored with the outcome, so a later query returns both, but the reply holds only
  // the outcome.
  storeResults(given, { payback: { ...given, ...payback } }, call)
  return payback
})
