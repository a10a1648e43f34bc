import { customerBookAt, dictionariesOf, type CustomerSave, type Id } from '@/api/customerBook'
import { get, ok200, post } from '@/api/operation'

export const salesBook = customerBookAt('api/customer/app/v1')
export const salesDictionaries = dictionariesOf(salesBook)

/** Asks for a change of category, with the whole form. */
export const convertCustomer = post<CustomerSave, { id: number }>('api/customer/app/v1/customer/convert')

/** The company's number in the central CRM, which gives one to a company that it doesn't know yet. */
export const getCrmCustomerNo = post<
  { orgType: 'ENTERPRISE'; businessLicenseNo: string; companyName: string; telephone: string },
  string
>('api/customer/app/v1/crmCustomerNo', ok200)

/** How many new-energy trucks a company has. No answer: nobody knows. */
export const queryBeidouElectricityStock = get<{ companyName: string }, { data: number } | undefined>(
  'api/customer/app/v1/beidou/electricityStock',
)

/** Closes a lead whose company is the user's customer already. */
export const customerCluePut = post<{ id: Id; clueNum: string }>(
  'api/customer/app/v1/customer/{id}/clue',
  ok200,
)
export const clueNewCloseClue = post<{
  clueId: string
  closeReason: number
  closeReasonSecond?: number
  closeRemark?: string
}>('api/customer/app/v1/clue/close', ok200)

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
  { login: false },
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
