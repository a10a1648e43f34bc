import { firstStatusOf, isFourZeroZero, stepPoints, visitStatuses, visitTypes } from '@/api/visits'
import CardPainPoint from '@/features/customerBook/cards/cardPainPoint.vue'
import CardTransportCapacity from '@/features/customerBook/cards/cardTransportCapacity.vue'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import AddressModule from './cards/AddressModule.vue'
import CommonModule from './cards/CommonModule.vue'
import TodayCost from './cards/TodayCost.vue'
import TruckKind from './cards/TruckKind.vue'
import VisitCustomerRequirement from './cards/VisitCustomerRequirement.vue'
import VisitEnd from './cards/VisitEnd.vue'
import VisitMiddlewayClock from './cards/VisitMiddlewayClock.vue'
import VisitNextSteps from './cards/VisitNextSteps.vue'
import VisitPurpose from './cards/VisitPurpose.vue'
import VisitSummary from './cards/VisitSummary.vue'
import { wholeTalk } from './talks'
import { placeChecks } from './rules'
import type { Card, Rule } from './useVisitRun'
import { hasStarted, isNotDepart, type Visit } from './visitRecord'

// Cards and checks that the forms of all markets and versions use.

const { started, completed, expired } = visitStatuses
const { offline, phone, innerWork, cold } = visitTypes

export const isOfType = ({ visitType }: Visit, ...types: number[]) => types.includes(visitType)

/** Returns whether to show the cards that tell how the visit went: from its start on, and at once for a call. */
const showsReport = (visit: Visit) => hasStarted(visit) || isOfType(visit, phone)
/** Returns whether to show the cards about the customer, whom inner work doesn't have. */
const showsCustomerReport = (visit: Visit) => showsReport(visit) && !isOfType(visit, innerWork)

/** Returns the condition for a card of the report that only visits of these types have. */
export const onceStarted =
  (...types: number[]) =>
  (visit: Visit) =>
    isOfType(visit, ...types) && showsReport(visit)

/** Returns the condition for a step's card: visits of this type have the step, and it is taken or comes next. */
const hasStep = (point: (typeof stepPoints)[number]) => (visit: Visit) => {
  const statusBefore = stepPoints.indexOf(point)
  if (isOfType(visit, phone) || statusBefore < firstStatusOf(visit.visitType)) return false
  if (visit.status <= completed) return visit.status >= statusBefore
  return visit.status === expired && visit[point].provinceName
}

export const addressCard = (addressType: 'depart' | 'start' | 'end', props?: object): Card => ({
  view: AddressModule,
  shows: hasStep(`${addressType}Address`),
  props: () => ({ addressType, ...props }),
})

/** The cards of version 3, from top to bottom. */
export const cards = {
  commonModule: { view: CommonModule },
  departAddress: addressCard('depart'),
  startAddress: addressCard('start'),
  truckKind: {
    view: TruckKind,
    shows: visit => !isOfType(visit, innerWork) && hasStep('startAddress')(visit),
  },
  midPoints: {
    view: VisitMiddlewayClock,
    shows: visit => visit.midPoints.length || (visit.status === started && !isOfType(visit, phone)),
  },
  visitPurpose: { view: VisitPurpose, shows: showsReport, props: () => ({ talk: wholeTalk }) },
  customerRequirement: {
    view: VisitCustomerRequirement,
    shows: showsCustomerReport,
    props: run => ({ onConfirmCustomerRequirement: run.onSaveClick }),
  },
  cardPainPoint: { view: CardPainPoint, shows: showsCustomerReport },
  cardTransportCapacity: {
    view: CardTransportCapacity,
    shows: showsCustomerReport,
    props: () => ({ fromType: 'visit' }),
  },
  visitNextSteps: { view: VisitNextSteps, shows: showsCustomerReport },
  todayCost: { view: TodayCost, shows: showsReport, props: () => ({ isDetailed: true }) },
  visitSummary: { view: VisitSummary, shows: showsReport },
  endAddress: {
    ...addressCard('end'),
    shows: visit => visit.status === completed && !isOfType(visit, phone),
  },
  visitEndModule: { view: VisitEnd, shows: visit => visit.status === started && !isOfType(visit, phone) },
} satisfies Record<string, Card>

/** A visit needs its goals before it starts. Then they are fixed, since they also store whether they were reached. */
export const goalsCheck = (visit: Visit): Check => [!visit.goalList.length, '请选择拜访目的']

export const departureChecks = (visit: Visit): Rule[] => [
  goalsCheck(visit),
  ...placeChecks(visit.departAddress, '请选择出发地省市区', '请填写出发地详细地址'),
]

export const startChecks = (visit: Visit): Rule[] => [
  'startAddress',
  'truckKind',
  ...placeChecks(visit.startAddress, '请选择开始拜访地区省市区', '请填写开始拜访详细地址'),
]

export const summaryCheck = (text: string): Check => [isEmpty(text), '请填写今日拜访总结']

export const planCheck = (visit: Visit): Check => [
  !isFourZeroZero(visit) && isEmpty(visit.planResult),
  '请填写计划拜访内容',
]

/** An earlier visit by phone needs a planned place too, unless the hotline has handed it out. */
export const phonePlanChecks = (visit: Visit): Check[] => [
  [
    !isFourZeroZero(visit) && !visit.planAddress.province && !visit.planAddress.provinceName,
    '请选客户地址省市区',
  ],
  planCheck(visit),
]

/**
 * Returns whether the visit can be cancelled: until it starts, or for a call until its end. An order of the hotline can't.
 */
export const isCancellable = (visit: Visit) =>
  !isFourZeroZero(visit) && (visit.status < started || isNotDepart(visit))

/** Returns the checks of all cards of a version-3 visit. */
export const validateAll = (visit: Visit): Rule[] => [
  'visitPurpose',
  'visitNextSteps',
  'todayCost',
  isOfType(visit, offline, cold) && 'truckKind',
  'customerRequirement',
  isOfType(visit, phone, innerWork) && summaryCheck(visit.visitedRemark),
  'cardPainPoint',
  'cardTransportCapacity',
]

export const endQuestion = { content: '请确定是否拜访结束' }

/** Asked when a completed visit is saved. */
export const wholeCustomerQuestion = {
  content: '客户信息填报的完整性将影响您此次拜访的工作评分，请尽量填写完整',
  cancelText: '返回拜访详情',
}

/** Returns the checks when a version-3 visit is saved: none before the start, and only some during a call or inner work. */
export function validateOnSave(visit: Visit): Rule[] {
  if (visit.status === started)
    return isOfType(visit, phone, innerWork)
      ? ['visitNextSteps', 'customerRequirement', 'todayCost']
      : validateAll(visit)
  if (visit.status !== completed) return []
  if (isOfType(visit, phone))
    return [summaryCheck(visit.visitedRemark), planCheck(visit), 'visitNextSteps', 'customerRequirement']
  if (isOfType(visit, innerWork)) return validateAll(visit)
  return [
    'visitPurpose.validateAll',
    'customerRequirement',
    visit.customerSound === 0 && summaryCheck(visit.visitedRemark),
    ...validateAll(visit),
  ]
}
