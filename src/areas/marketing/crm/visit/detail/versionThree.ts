import { visitStatuses, visitTypes } from '@/api/visits'
import {
  cards,
  departureChecks,
  goalsCheck,
  isCancellable,
  isOf,
  planCheck,
  startChecks,
  validateAll,
  validateOnSave,
} from '@/features/visits/forms'
import type { VisitForm } from '@/features/visits/useVisitRun'
import VoiceCheck from './VoiceCheck.vue'
import VoiceRows from './VoiceRows.vue'

const { offline, phone, customerWork, cold, lead } = visitTypes

/** The visits that are planned today. */
export const versionThree: VisitForm = {
  cards: {
    ...cards,
    visitPurpose: { ...cards.visitPurpose, props: () => ({ voiceRows: VoiceRows }) },
    voiceCheck: { view: VoiceCheck, shows: visit => visit.customerSound === 1 },
  },
  checks: {
    setOut: departureChecks,
    start: visit => [goalsCheck(visit), ...startChecks(visit)],
    end: visit => [
      isOf(visit, phone) && planCheck(visit),
      'visitPurpose',
      'visitPurpose.validateAll',
      ...validateAll(visit),
      'voiceCheck',
      'visitEndModule',
    ],
    save: validateOnSave,
  },
  position: { limit: 10_000 },
  // A to-do knows only the number of its visit.
  isForeign: visit => visit.version !== 3 || isOf(visit, lead),
  startsTracking: true,
  canCancel: isCancellable,
  endQuestion: visit => isOf(visit, phone) && '请确定是否拜访结束',
  saveQuestion: visit =>
    visit.status === visitStatuses.completed &&
    isOf(visit, offline, customerWork, cold) && {
      content: '客户信息填报的完整性将影响您此次拜访的工作评分，请尽量填写完整',
      confirmText: '确定',
      cancelText: '返回拜访详情',
    },
}
