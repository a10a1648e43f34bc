import { post } from '@/api/operation'

/** The other ways to decide a request, or to take it back: by its number alone. */
export const auditPass = post<{ id: string | number; remark: string }>('api/workflow/v1/audit/{id}/pass')
export const auditReject = post<{ id: string | number; remark: string }>('api/workflow/v1/audit/{id}/reject')
export const withdraw = post<{ id: string | number; remark: string }>('api/workflow/v1/audit/{id}/withdraw')
export const initiatorWithdraw = post<{ auditId: string | number; remark: string }>(
  'api/workflow/v1/wfx/audit/initiator-withdraw',
)
