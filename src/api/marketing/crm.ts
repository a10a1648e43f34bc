import { post } from '@/api/operation'

export interface AuditLogEntry {
  operType: number
  operTypeDesc: string
  nodeName: string
  userName: string
  operTime: string
  comment: string
}

/** What has happened in an approval, in the order in which it is shown. */
export const workflowAuditLog = post<{ auditId: string | number }, { data?: AuditLogEntry[] } | undefined>(
  'api/customer/app/v1/workflowAuditLog',
)

/** An entry of the company register. */
export interface Company {
  name: string
  creditNo: string
  eid: string
  regNo: string
}

type CompanySearch = { data?: { items?: Company[] } }

export const queryCompanyList = post<{ keyword: string }, CompanySearch>(
  'api/customer/app/v1/queryCompanyList',
)
/** The same for referrals. */
export const queryRecommendCompanyList = post<{ keyword: string }, CompanySearch>(
  'api/customer/app/v1/queryRecommendCompanyList',
)
