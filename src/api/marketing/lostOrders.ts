import type { Code, Flag, Id } from '@/api/customerBook'
import { post } from '@/api/operation'
import type { VisitPhoto } from '@/api/uploads'

/** A deal that a competitor has won. */
export interface LostOrderReport {
  /** Empty for a new one. */
  id?: Id
  customerId: Id
  /** The text of the sales mode. */
  salesMode: string
  lostOrderType: string
  brand: string
  quantity: Code
  lostReason?: string
  lostReasonSecond?: string
  lostReasonOther?: string
  lostDetail: string
  reversePlan: string
  /** "YYYY-MM-DD HH:mm:ss" */
  lostTime: string
  vehiclePrice: Code
  batteryLevel: Code
  batteryBrand: string
  batteryBrandDetail?: string
  carBodyPrice?: Code
  batteryRentPrice?: Code
  /** Whether the leader knows. Asked from 10 trucks on. */
  marketingManagerAudit?: Flag | ''
  attachments?: VisitPhoto[]
}

type Step = 'withdraw' | 'resubmit' | 'delete' | 'change'

const closed = (text: string, ...allows: Step[]) => ({ text, badge: 'closed', allows })

/** The approval states of a report, with what people may do then. Any other state shows nothing and allows nothing. */
export const lostOrderStates: Record<number, { text: string; badge: string; allows: Step[] } | undefined> = {
  2: { text: '审批中', badge: 'pending', allows: ['withdraw'] },
  3: closed('驳回', 'resubmit', 'delete'),
  4: closed('撤回', 'resubmit'),
  5: { text: '已通过', badge: 'passed', allows: ['change'] },
  6: closed('转办'),
  7: closed('驳回', 'resubmit', 'delete'),
}

/** Sends a new report, or one that was sent back, to its approval. */
export const saveLostOrder = post<LostOrderReport>('api/customer/app/v1/lostOrder/save')
/** Asks for a change of a report that has passed. */
export const saveLostOrder2 = post<LostOrderReport>('api/customer/app/v1/lostOrder/change')
