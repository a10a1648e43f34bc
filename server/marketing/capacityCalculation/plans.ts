/*
 * Keeps the transport plans of salespeople, together with the settings they calculate with. Saving
 * checks the inputs, works out all figures with the member's current settings and stores both, so
 * reading, listing and comparing need no calculation. Members reach plans through a view of their
 * own ones, while a shared link finds them by a secret. Settings changed later leave stored plans
 * as they are until these are saved again.
 */
import { omit } from 'es-toolkit'
import { salesForce, signedIn } from '@/api/audience'
import {
  comparisonChecks,
  costCalcCompare,
  costCalcDelete,
  costCalcDetail,
  costCalcPageList,
  costCalcSave,
  getParameter,
  limitChecks,
  planInputNames,
  planLabels,
  setParameter,
  trailerCalculate,
  truckCalculate,
  truckList,
  type CostCalcRecord,
  type PlanInputs,
  type TruckModel,
} from '@/api/marketing/capacityCalculation'
import { cast } from '@server/core/cast'
import { nowText, timeAgo } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { newSecret } from '@server/core/secret'
import { serve, type Call } from '@server/core/serve'
import { loanOf } from '@server/marketing/loans'
import { defaultSettings, figuresOf, trailerFigures, truckFigures, type Settings } from './figures'

/**
 * The custom model has no price of its own.
 */
const models: TruckModel[] = [
  { modelCode: 101, modelName: 'Korvel E350 6×4 充电牵引车', unitPrice: 52 },
  { modelCode: 102, modelName: 'Korvel E440 6×4 换电牵引车', unitPrice: 61.8 },
  { modelCode: 103, modelName: 'Korvel E600 6×4 长续航牵引车', unitPrice: 76 },
  { modelCode: 104, modelName: 'Korvel D420 8×4 自卸车', unitPrice: 66.5 },
  { modelCode: 105, modelName: '定制车型' },
]

const example: PlanInputs = {
  projectTitle: '北岭砂石短倒方案',
  truckModelCarId: 101,
  truckModel: models[0].modelName,
  truckQuantity: 10,
  truckUnitPrice: 52,
  downRatio: 15,
  annualRate: 8,
  payCycle: 36,
  trailerUnitPrice: 9,
  trailerDownRatio: 30,
  trailerAnnualRate: 6,
  trailerPayCycle: 24,
  stationNum: 4,
  electricUnitPrice: 0.6,
  serviceUnitPrice: 0.2,
  oneWay: 45,
  runDayOfMonth: 26,
  timesOfDay: 4,
  tonEveryTime: 32,
  tonFee: 19,
  electricPerKm: 1.4,
  salaryEveryTime: 110,
  insurance: 24_000,
  managerNum: 2,
  managerSalary: 8000,
  maintenanceCost: 500,
  tireReplacementCost: 2000,
  riskPreparation: 500,
  otherCost: 300,
}
const examples: PlanInputs[] = [
  example,
  {
    ...example,
    projectTitle: '北岭砂石换电方案',
    truckModelCarId: 102,
    truckModel: models[1].modelName,
    truckUnitPrice: 61.8,
    timesOfDay: 5,
  },
  {
    ...example,
    projectTitle: '澄湾港集装箱方案',
    truckQuantity: 20,
    stationNum: 8,
    oneWay: 80,
    timesOfDay: 3,
    tonFee: 30,
  },
]

type Plan = Omit<CostCalcRecord, 'id'> & { memberId: number }
/**
 * The examples are dated 1, 5 and 9 days back, so their order in the list is definite.
 */
export const plans = collection<Plan>('capacityPlans', () =>
  examples.map((inputs, index) => ({
    ...inputs,
    ...figuresOf(inputs, defaultSettings),
    memberId: cast.salesperson.memberId,
    encryptId: newSecret(),
    modifyTime: timeAgo(index * 4 + 1, 'day'),
  })),
)
/**
 * Every access by id goes through this view, so that somebody else's plan is answered like one
 * that does not exist.
 */
const ownPlans = visible(plans, '方案', (plan, { member }) => plan.memberId === member.id)
/**
 * Leaves out the owner but keeps the encryptId, by which a shared plan is found.
 */
const planRecord = (plan: Stored<Plan>) => omit(plan, ['memberId'])

/**
 * One record for each member who has changed the settings. All others calculate with the defaults.
 */
const settings = collection<{ memberId: number; values: Settings }>('capacitySettings')
const storedSettings = ({ member }: Call) => settings.find(one => one.memberId === member.id)
const settingsOf = (call: Call) => storedSettings(call)?.values ?? defaultSettings

serve(getParameter, salesForce, (_, call) =>
  Object.entries(settingsOf(call)).map(([keyUni, value]) => ({ keyUni, value })),
)

serve(setParameter, salesForce, (parameters, call) => {
  // A copy, since writing into defaultSettings would change the settings of everybody without a
  // record. Walking over its keys also ignores unknown parameters.
  const values = { ...defaultSettings }
  for (const key of Object.keys(values) as (keyof Settings)[]) {
    const value = Number(parameters.find(one => one.keyUni === key)?.value)
    // A missing parameter becomes NaN, which is not at least 0, so an incomplete list is refused
    // as a whole before anything is stored.
    refuseUnless(value >= 0, '请填写全部测算参数')
    values[key] = value
  }
  refuseUnless(values.trailerTaxDiscount <= 100 && values.taxRatio <= 100, '比例不能超过100%')
  settings.upsert(storedSettings(call), { memberId: call.member.id, values })
})

serve(truckList, salesForce, () => models)

// The plus signs turn figures that a form sends as text into numbers. Without them, additions
// could join texts.
serve(truckCalculate, salesForce, ({ truckUnitPrice, downRatio, annualRate, payCycle }) =>
  truckFigures(loanOf(+truckUnitPrice, +downRatio, +annualRate, +payCycle)),
)
serve(
  trailerCalculate,
  salesForce,
  ({ trailerUnitPrice, trailerDownRatio, trailerAnnualRate, trailerPayCycle }) =>
    trailerFigures(loanOf(+trailerUnitPrice, +trailerDownRatio, +trailerAnnualRate, +trailerPayCycle)),
)

serve(costCalcSave, salesForce, ({ id, ...inputs }, call) => {
  const model = models.find(one => one.modelCode === inputs.truckModelCarId)
  refuseUnless(inputs.projectTitle.trim(), '请输入方案名称')
  refuseUnless(Number.isInteger(inputs.truckQuantity) && inputs.truckQuantity > 0, '请输入车辆数量')
  refuseUnless(model, '请选择意向车型')
  // Written as "at least 0", this refuses a missing value too, which "less than 0" would let
  // through.
  for (const name of planInputNames) refuseUnless(inputs[name] >= 0, `${planLabels[name]}不能小于0`)
  refuseWrong(limitChecks(inputs))

  // The order matters: a client may send back a whole plan with its old figures, which the new
  // ones must overwrite. The model's name comes from the list for the same reason.
  const plan = {
    ...inputs,
    ...figuresOf(inputs, settingsOf(call)),
    truckModel: model.modelName,
    modifyTime: nowText(),
  }
  // An id of null makes a new plan with a secret of its own, even if the inputs were copied from
  // another. Any other id must belong to the member, otherwise the save ends in a 404.
  const saved =
    id === null
      ? plans.insert({ ...plan, memberId: call.member.id, encryptId: newSecret() })
      : plans.update(ownPlans(call).need(id).id, plan)
  return { id: saved.id }
})

serve(costCalcDetail, salesForce, ({ id }, call) => planRecord(ownPlans(call).need(id)))
// The plan is looked up among the member's own first, so that an id alone is not enough to remove
// it.
serve(costCalcDelete, salesForce, ({ id }, call) => plans.remove(ownPlans(call).need(id).id))

serve(costCalcPageList, salesForce, ({ projectTitle, ...page }, call) => {
  const found = ownPlans(call).all(plan => finds(projectTitle, plan.projectTitle))
  return pageOf(found.sort(latestBy('modifyTime')), page, planRecord)
})

serve(costCalcCompare, signedIn, ({ ids = [], encryptIds = [] }, call) => {
  // Secrets take precedence over ids. They need no ownership, which is why any signed-in person
  // can open a shared link, and the limit on the number of plans is not applied to them.
  if (encryptIds.length) {
    // A link shows those of its plans that still exist.
    const left = encryptIds.flatMap(secret => plans.find(plan => plan.encryptId === secret) ?? [])
    // Refused when nothing is left. With one of two plans deleted, the other is still shown.
    refuseUnless(left.length, '方案不存在', 404)
    return left.map(planRecord)
  }
  // Here a single unknown or foreign id refuses the whole comparison, even before their number is
  // checked.
  const compared = ids.map(id => ownPlans(call).need(id))
  refuseWrong(comparisonChecks(compared.length))
  return compared.map(planRecord)
})
