import { post, type Page, type Paging } from '@/api/operation'

/** Whether the engineer has got the money, which he confirms himself. */
export const incentiveStatuses = { paid: 0, received: 1, notReceived: 2 }

/** What an engineer is paid for a service order that the customer has evaluated. */
export interface Incentive {
  id: number
  workOrderId: number
  workOrderNo: string
  inspireStatus: number
  workerName: string
  workerPhone: string
  settleTime: string
  /** In yuan. */
  inspireAmt: number
  confirmTime?: string
}

export const encourageOrderList = post<
  { workOrderNo: string; inspireStatus: number | '' } & Paging,
  Page<Incentive>
>('api/4s/app/v1/encourageOrderList')
/** The engineer says whether he has got the money. */
export const evaluateModify = post<Pick<Incentive, 'id' | 'inspireStatus' | 'workOrderId'>>(
  'api/4s/app/v1/evaluateModify',
)
