import { hasActivities } from '@/api/visits'
import { briefTalk, type TalkForm } from '@/features/visits/talks'
import ActivityRows from '@/features/visits/rows/ActivityRows.vue'
import TalkRow from '@/features/visits/rows/TalkRow.vue'

/** The purpose card abroad as a mere form: the end demands nothing, and the activities always open. */
export const visitForm: TalkForm = {
  ...briefTalk,
  rows: visit => [hasActivities(visit) && [ActivityRows, { readOnlyTip: '' }], [TalkRow]],
  endChecks: () => [],
  choosesGoals: false,
  goalsTip: '',
}
