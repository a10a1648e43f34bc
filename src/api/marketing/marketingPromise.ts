import { post, type Paging } from '@/api/operation'
import type { CodeOf } from '@/utils/codes'

const base = 'api/customer/app/v1'

/** Trucks that were promised with a contract, as a gift. */
export interface MarketingPromise {
  id: number
  contractNo: string
  buyer: string
  productName: string
  commitmentDate: string
  productCount?: number
  /** Fulfilled so far. */
  commitmentNum?: number
  commitmentStatus: number
  commitmentStatusText: string
}

export interface CommitmentRecord {
  cashDate: string
  /** Below 0 for a cancellation. */
  cashNum: number
  cashPerson: string
  remark: string
  isWaiting: boolean
}

export const commitmentMyQuery = post<
  { keyWord?: string } & Paging,
  { list: MarketingPromise[]; total: number }
>(`${base}/commitmentMyQuery`)

export const commitmentDetail = post<
  { id: number | string },
  MarketingPromise & { taxPrice?: number; canChange: boolean; commitmentDetailList: CommitmentRecord[] }
>(`${base}/commitmentDetail`)

/** Trucks are delivered as promised, or such a delivery is cancelled. */
export const cashInTypes = { fulfil: '1', cancel: '2' } as const

export interface CashIn {
  id: number
  cashInType: CodeOf<typeof cashInTypes>
  cashDate: string
  cashNum: number
  remark: string
  fileList: { wfxFileId: string; fileName: string }[]
}
export const commitmentCashIn = post<CashIn>(`${base}/commitmentCashIn`)
