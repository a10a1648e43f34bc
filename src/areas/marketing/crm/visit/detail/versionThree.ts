import { unanswered } from '@/api/customerBook'
import { hasActivities, visitStatuses, visitTypes, type VisitRecord } from '@/api/visits'
import {
  cards,
  departureChecks,
  endQuestion,
  goalsCheck,
  isCancellable,
  isOfType,
  planCheck,
  startChecks,
  validateAll,
  validateOnSave,
  wholeCustomerQuestion,
} from '@/features/visits/forms'
import { wholeTalk, type TalkForm } from '@/features/visits/talks'
import ActivityRows from '@/features/visits/rows/ActivityRows.vue'
import TalkRow from '@/features/visits/rows/TalkRow.vue'
import { personChecks } from '@/features/visits/rules'
import type { VisitForm } from '@/features/visits/useVisitRun'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import VoiceCheck from './VoiceCheck.vue'
import VoiceRows from './VoiceRows.vue'

const { offline, phone, customerWork, innerWork, cold, lead } = visitTypes

const hasVoice = (visit: VisitRecord) => visit.customerSound === 1
const voiceChecks = (visit: VisitRecord): Check[] => [
  [!visit.soundType, '请选择声音类型'],
  [!visit.productType, '请选择产品大类'],
  [visit.needHelp === unanswered, '请选择是否求助'],
  [isEmpty(visit.visitContent), '请输入声音原文'],
]

/** The form for the talk or, in its place, for the customer's words to the company. */
const talkOrVoice: TalkForm = {
  rows: visit => [
    hasActivities(visit) && [ActivityRows, { required: !hasVoice(visit) }],
    !isOfType(visit, innerWork) && [VoiceRows],
    !hasVoice(visit) && [TalkRow],
  ],
  saveChecks: visit => [...personChecks(visit), ...(hasVoice(visit) ? voiceChecks(visit) : [])],
  endChecks: visit => (hasVoice(visit) ? personChecks : wholeTalk.endChecks)(visit),
  endFixes: visit => hasVoice(visit) && 'person',
}

/** Visits of version 3, the current one. */
export const versionThree: VisitForm = {
  cards: {
    ...cards,
    visitPurpose: { ...cards.visitPurpose, props: () => ({ talk: talkOrVoice }) },
    voiceCheck: { view: VoiceCheck, shows: hasVoice },
  },
  checks: {
    setOut: departureChecks,
    start: visit => [goalsCheck(visit), ...startChecks(visit)],
    end: visit => [
      isOfType(visit, phone) && planCheck(visit),
      'visitPurpose.validateAll',
      ...validateAll(visit),
      'voiceCheck',
      'visitEndModule',
      isOfType(visit, phone) && endQuestion,
    ],
    save: visit => [
      ...validateOnSave(visit),
      visit.status === visitStatuses.completed &&
        isOfType(visit, offline, customerWork, cold) &&
        wholeCustomerQuestion,
    ],
  },
  position: { limit: 10_000 },
  // To-dos open this page for visits of all versions.
  belongsElsewhere: visit => visit.version !== 3 || isOfType(visit, lead),
  startsTracking: true,
  endsBySave: true,
  canCancel: isCancellable,
}
