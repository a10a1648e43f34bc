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

/** A truck, and where its telematics box was heard last. */
export interface DetectedTruck {
  vin: string
  /** Of the box. */
  deviceCode: string
  simCode: string
  /** Of the vehicle. */
  code: string
  /** Empty when the truck has never told its position. */
  address: string
  detectionTime: string
}

/** By VIN or by production-line serial number. */
export const getOfflineDetection = post<
  { vinNumber: string; pageNum: number; pageSize: number },
  { list: DetectedTruck[] }
>('api/customer/app/v1/getOfflineDetection')
