import { hasActivities } from '@/api/visits'
import { briefTalk, type TalkForm } from '@/features/visits/talks'
import ActivityRows from '@/features/visits/rows/ActivityRows.vue'
import TalkRow from '@/features/visits/rows/TalkRow.vue'

/** The card "拜访内容" of a visit abroad. Ending the visit requires nothing here, and a tap always opens the activities. */
export const visitForm: TalkForm = {
  ...briefTalk,
  rows: visit => [hasActivities(visit) && [ActivityRows, { readOnlyTip: '' }], [TalkRow]],
  endChecks: () => [],
  choosesGoals: false,
  goalsTip: '',
}
