import { briefTalk, type Purpose } from '@/features/visits/purposes'
import ActivityRows from '@/features/visits/rows/ActivityRows.vue'
import TalkRow from '@/features/visits/rows/TalkRow.vue'
import { hasActivities } from '@/features/visits/rules'

/** The purpose card abroad as a mere form: the end demands nothing, and the activities always open. */
export const visitForm: Purpose = {
  ...briefTalk,
  rows: visit => [hasActivities(visit) && [ActivityRows, { readOnlyTip: '' }], [TalkRow]],
  endChecks: () => [],
  choosesGoals: false,
  goalsTip: '',
}
