import { clueNewDetail, clueStatuses, hasCustomer } from '@/api/marketing/regionalLeadPool'
import { useEnd } from '@/kit/form/useEnd'

/** Whether the lead of a form is closed, or has become a customer. For a visit, a customer is fine. */
export const useLeadEnd = (clueId: string, { isVisit = false } = {}) =>
  useEnd(async () => {
    if (!clueId) return false
    const { clueStatus } = await clueNewDetail({ clueId })
    return clueStatus === clueStatuses.closed || (!isVisit && hasCustomer(clueStatus))
  })
