import { omit } from 'es-toolkit'
import { visitTypes } from '@/api/visits'
import {
  cards,
  goalsCheck,
  isCancellable,
  isOf,
  startChecks,
  summaryCheck,
  validateOnSave,
} from '@/features/visits/forms'
import { position } from '@/features/visits/markets/tenant'
import type { VisitForm } from '@/features/visits/useVisitRun'
import VisitDemand from './VisitDemand.vue'

export const visitForm: VisitForm = {
  cards: {
    ...omit(cards, ['departAddress', 'truckKind', 'cardTransportCapacity']),
    visitPurpose: { ...cards.visitPurpose, props: () => ({ goalsOnly: true }) },
    customerRequirement: { view: VisitDemand, shows: cards.customerRequirement.shows },
    visitRemark: { ...cards.visitRemark, props: () => ({ composes: false }) },
    visitEndModule: { ...cards.visitEndModule, props: () => ({ asksEngineer: false }) },
  },
  checks: {
    setOut: visit => [goalsCheck(visit)],
    start: visit => [goalsCheck(visit), ...startChecks(visit)],
    end: visit => [
      'visitPurpose.validateAll',
      'visitNextSteps',
      'todayCost',
      'customerRequirement',
      summaryCheck(visit.visitedRemark),
      'cardPainPoint',
      'visitEndModule',
    ],
    save: validateOnSave,
  },
  position,
  startsTracking: true,
  canCancel: isCancellable,
  endQuestion: visit => isOf(visit, visitTypes.phone) && '请确定是否拜访结束',
}
