import { isFourZeroZero, visitStatuses, visitTypes } from '@/api/visits'
import {
  addressCard,
  cards,
  departureChecks,
  endQuestion,
  isOfType,
  onceStarted,
  phonePlanChecks,
  startChecks,
  summaryCheck,
} from '@/features/visits/forms'
import { placeChecks } from '@/features/visits/rules'
import type { Rule, VisitForm } from '@/features/visits/useVisitRun'
import type { Visit } from '@/features/visits/visitRecord'
import { getGcj02Location } from '@/services/location'
import { earlierPosition } from './market'
import PhoneSummary from './PhoneSummary.vue'
import SummaryInParts from './SummaryInParts.vue'

const { started, completed } = visitStatuses
const { offline, phone, customerWork, innerWork, cold } = visitTypes

const onSite = onceStarted(offline, customerWork, innerWork, cold)
const selling = onceStarted(offline, phone, cold)
/** How the steps' cards find the place. */
const placeOptions = { source: getGcj02Location, keepsPlace: true }

function endChecks(visit: Visit): Rule[] {
  const contact: Rule = [!isOfType(visit, innerWork) && !visit.intervieweeName, '请选择联系人']
  if (isOfType(visit, phone))
    return [
      'visitNextSteps',
      'customerRequirement',
      contact,
      ...phonePlanChecks(visit),
      summaryCheck(visit.visitedRemarkMap.visitedRemark),
    ]
  return [
    'visitNextSteps',
    'customerRequirement',
    'endAddress',
    'visitPurpose.validateCustomer',
    'todayCost',
    isOfType(visit, customerWork) && 'truckKind',
    contact,
    ...placeChecks(visit.endAddress, '请选择结束拜访地区省市区', '请填写结束拜访详细地址'),
    'summaryInParts',
  ]
}

function saveChecks(visit: Visit): Rule[] {
  const isDone = visit.status === completed
  return [
    isOfType(visit, offline, phone) && 'visitNextSteps',
    isOfType(visit, offline, phone) && 'customerRequirement',
    isOfType(visit, offline, customerWork) && 'todayCost',
    'visitPurpose.validateCustomer',
    isDone && isOfType(visit, phone) && summaryCheck(visit.visitedRemarkMap.visitedRemark),
    isDone && 'visitPurpose',
    isDone && 'summaryInParts',
  ]
}

/** Earlier visits, and those that the hotline hands out. Their points are in GCJ-02. */
export const versionTwo: VisitForm = {
  cards: {
    commonModule: cards.commonModule,
    departAddress: addressCard('depart', placeOptions),
    startAddress: addressCard('start', placeOptions),
    phoneSummary: { view: PhoneSummary, shows: onceStarted(phone) },
    visitPurpose: { ...cards.visitPurpose, shows: onSite },
    visitNextSteps: { ...cards.visitNextSteps, shows: selling },
    summaryInParts: { view: SummaryInParts, shows: onSite },
    todayCost: { view: cards.todayCost.view, shows: onSite },
    truckKind: cards.truckKind,
    customerRequirement: { ...cards.customerRequirement, shows: selling },
    endAddress: addressCard('end', placeOptions),
  },
  checks: {
    setOut: departureChecks,
    start: startChecks,
    end: visit => [...endChecks(visit), endQuestion],
    save: saveChecks,
  },
  position: earlierPosition,
  startedText: '开始拜访成功',
  offersSave: visit => visit.status <= started,
  canCancel: visit => !isFourZeroZero(visit),
}
