import { ref } from 'vue'
import { clueNewDetail, clueStatuses } from '@/api/marketing/regionalLeadPool'
import { isRefusal } from '@/api/operation'
import { onRefusal } from '@/runtime/lifecycle'

/** Whether the lead that a form is about has been closed, or given to somebody else, while its user was writing. */
export function useLeadEnd(clueId: string) {
  const hasEnded = ref(false)
  async function look() {
    try {
      const { isOwn, clueStatus } = await clueNewDetail({ clueId })
      hasEnded.value = !isOwn || clueStatus === clueStatuses.closed
    } catch (error) {
      hasEnded.value = isRefusal(error)
    }
  }
  if (clueId) onRefusal(look)
  return hasEnded
}
