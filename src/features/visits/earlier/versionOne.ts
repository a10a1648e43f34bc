import { h, type Component } from 'vue'
import { stages, type Stage } from '@/api/flatVisits'
import { isFourZeroZero, visitStatuses, visitTypes } from '@/api/visits'
import { cards, endQuestion, isOfType, phonePlanChecks, summaryCheck } from '@/features/visits/forms'
import { placeChecks } from '@/features/visits/rules'
import type { Card, Rule, VisitForm } from '@/features/visits/useVisitRun'
import type { CardProps, Visit } from '@/features/visits/visitRecord'
import AddVisitPurpose from './AddVisitPurpose.vue'
import GoalsCard from './GoalsCard.vue'
import { earlierPosition } from './market'
import NextMeasure from './NextMeasure.vue'
import NextVisit from './NextVisit.vue'
import SitePhotos from './SitePhotos.vue'
import StagePoint from './StagePoint.vue'
import SummaryCard from './SummaryCard.vue'

const { planned, departed, started, completed } = visitStatuses
const { offline, phone, customerWork, lead } = visitTypes

/** Returns the condition for a card that visits of these types have from this status on, and a call at once. */
const shownFrom =
  (status: number, ...types: number[]) =>
  (visit: Visit) =>
    isOfType(visit, ...types) && (visit.status >= status || isOfType(visit, phone))

const onSite = shownFrom(started, offline, customerWork)
const selling = shownFrom(started, offline, phone)

/** The card of a step's time and place. */
function stageCard(stage: Stage, ...types: number[]): Card {
  const status = stages.indexOf(stage)
  const view = ({ params, isOverTime }: CardProps) =>
    h(StagePoint, {
      stage,
      point: params[`${stage}Address`],
      isNext: params.status === status && !isOverTime,
    })
  return {
    view: Object.assign(view, { props: ['params', 'isOverTime'] }),
    shows: shownFrom(status, ...types),
  }
}

const photoCard = (list: string, status: number): Card => ({
  view: SitePhotos,
  shows: shownFrom(status, offline, customerWork),
  props: () => ({ list, status }),
})

/** The cards from top to bottom. */
const formCards = (nextSteps: Component): VisitForm['cards'] => ({
  commonModule: cards.commonModule,
  addPurpose: { view: GoalsCard, shows: visit => isOfType(visit, offline) && visit.status === planned },
  departAddress: stageCard('depart', offline),
  startAddress: stageCard('start', offline, customerWork),
  purposeList: {
    view: GoalsCard,
    shows: visit => shownFrom(departed, offline)(visit) && visit.goalList.length,
  },
  startPhotos: photoCard('startAttachments', departed),
  addVisitPurpose: { view: AddVisitPurpose, shows: onSite },
  nextSteps: { view: nextSteps, shows: shownFrom(started, offline) },
  summary: { view: SummaryCard, shows: shownFrom(started, offline, phone, customerWork) },
  todayCost: { view: cards.todayCost.view, shows: visit => onSite(visit) && visit.customerId },
  truckKind: { view: cards.truckKind.view, shows: shownFrom(planned, offline, customerWork) },
  nextVisitAfterCall: { view: NextVisit, shows: shownFrom(started, phone) },
  customerRequirement: {
    ...cards.customerRequirement,
    shows: visit => selling(visit) && visit.customerId,
  },
  nextVisit: { view: NextVisit, shows: shownFrom(started, offline) },
  endPhotos: photoCard('endAttachments', started),
  endAddress: stageCard('end', offline, customerWork),
})

/** Checks the cards first, and then the fields of the page. */
function stepChecks(visit: Visit): Rule[] {
  if (isOfType(visit, phone))
    return [
      'nextVisitAfterCall',
      'customerRequirement',
      ...phonePlanChecks(visit),
      summaryCheck(visit.visitedRemark),
    ]
  if (!isOfType(visit, offline, customerWork)) return []
  const truckKind = (visit.status === departed || isOfType(visit, customerWork)) && 'truckKind'
  if (visit.status === planned)
    return isOfType(visit, offline)
      ? ['addPurpose', ...placeChecks(visit.departAddress, '请选择出发地省市区', '请填写出发地详细地址')]
      : [truckKind]
  if (visit.status === departed)
    return [
      'startPhotos',
      truckKind,
      ...placeChecks(visit.startAddress, '请选择开始拜访地区省市区', '请填写开始拜访详细地址'),
    ]
  return [
    'customerRequirement',
    'nextVisit',
    'endPhotos',
    'todayCost',
    truckKind,
    ...placeChecks(visit.endAddress, '请选择结束拜访地区省市区', '请填写结束拜访详细地址'),
  ]
}

/** An incomplete visit can be ended, but afterwards only saved when it is complete. */
function saveChecks(visit: Visit): Rule[] {
  const cardRules = ['customerRequirement', 'todayCost']
  if (visit.status < completed) return cardRules
  return [
    ...cardRules,
    summaryCheck(visit.visitedRemark),
    [onSite(visit) && visit.visitedRemark.trim().length < 50, '今日拜访总结不能少于50字'],
    'addVisitPurpose',
    'nextSteps',
  ]
}

/** For visits of version 1, and listed visits without a version. The page provides a `versionOneMarket`. */
export const versionOne = ({
  position = earlierPosition,
  /** The card "下一步措施". */
  nextSteps = NextMeasure as Component,
} = {}): VisitForm => ({
  cards: formCards(nextSteps),
  checks: {
    setOut: stepChecks,
    start: stepChecks,
    end: visit => [...stepChecks(visit), endQuestion],
    save: saveChecks,
  },
  position,
  belongsElsewhere: visit => visit.version > 1 || isOfType(visit, lead),
  startedText: '开始拜访成功',
  offersSave: visit => visit.status <= started,
  canCancel: visit => !isFourZeroZero(visit),
})
