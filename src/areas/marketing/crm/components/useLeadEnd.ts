import { clueNewDetail, clueStatuses, hasCustomer } from '@/api/marketing/regionalLeadPool'
import { useEnd } from '@/kit/form/useEnd'

/**
 * Whether the lead that a form is about has been closed, or has become a customer, who can still be visited. A form may have
 * none yet.
 */
export const useLeadEnd = (clueId: string, { isVisit = false } = {}) =>
  useEnd(async () => {
    if (!clueId) return false
    const { clueStatus } = await clueNewDetail({ clueId })
    return clueStatus === clueStatuses.closed || (!isVisit && hasCustomer(clueStatus))
  })
