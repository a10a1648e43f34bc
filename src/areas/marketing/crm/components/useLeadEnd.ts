import { clueNewDetail, clueStatuses } from '@/api/marketing/regionalLeadPool'
import { useEnd } from '@/kit/form/useEnd'

/** Whether the lead that a form is about has been closed, or given to somebody else. A form may have none yet. */
export const useLeadEnd = (clueId: string) =>
  useEnd(async () => {
    if (!clueId) return false
    const { isOwn, clueStatus } = await clueNewDetail({ clueId })
    return !isOwn || clueStatus === clueStatuses.closed
  })
