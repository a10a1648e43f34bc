import { ref } from 'vue'
import { factChecks, resultChecks, type ActivityRecord } from '@/api/marketing/activity'
import { usePage } from '@/runtime/usePage'
import { checksOfTabs } from '@/utils/checks'

/** An activity while it is edited, with the names of its region joined by blanks. */
export type ActivityDraft = ActivityRecord & { cityValue: string }

export const resultsTab = 1

/** What the creation and the detail page share. */
export function useActivityForm(draft: () => ActivityDraft) {
  const { backTo } = usePage()
  const tab = ref(0)

  const checks = () =>
    checksOfTabs(tab, [
      [0, factChecks(draft())],
      [resultsTab, resultChecks(draft())],
    ])

  function record(): ActivityRecord {
    const { cityValue, ...activity } = draft()
    return { ...activity, fullAddress: cityValue.replaceAll(' ', '') + activity.address }
  }

  const toList = () => backTo('/marketing/crm/activity/index')
  return { tab, record, toList, saving: { checks, leaveAfter: 1000, leave: toList } }
}
