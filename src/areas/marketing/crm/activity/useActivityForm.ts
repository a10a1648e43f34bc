import { ref } from 'vue'
import { complaintAboutFacts, complaintAboutResults, type ActivityRecord } from '@/api/marketing/activity'
import { usePage } from '@/runtime/usePage'

/** An activity while it is edited, with the names of its region joined by blanks. */
export type ActivityDraft = ActivityRecord & { cityValue: string }

export const resultsTab = 1

/** What the creation and the detail page share. */
export function useActivityForm(draft: () => ActivityDraft) {
  const { backTo } = usePage()
  const tab = ref(0)

  /** Opens the tab of what is wrong. */
  function checks() {
    const aboutFacts = complaintAboutFacts(draft())
    const complaint = aboutFacts ?? complaintAboutResults(draft())
    if (complaint) tab.value = aboutFacts ? 0 : resultsTab
    return complaint
  }

  function record(): ActivityRecord {
    const { cityValue, ...activity } = draft()
    return { ...activity, fullAddress: cityValue.replaceAll(' ', '') + activity.address }
  }

  const toList = () => backTo('/marketing/crm/activity/index')
  return { tab, record, toList, saving: { checks, leaveAfter: 1000, leave: toList } }
}
