import type { Attachment, Destination, OrderStatus } from '@/api/serviceStation/borrowOrder'

/** Borrowed parts are due back so many days after their delivery. */
export const loanDays = 30

/** The common fields of borrow orders and return orders. */
export interface Order {
  orderNo: string
  orgId: number
  memberId: number
  status: OrderStatus
  remark: string
  createTime: string
  submitTime?: string
  auditId?: number
}

export interface BorrowLine {
  materialId: number
  quantity: number
  /** The price of one piece. */
  cents: number
}

export interface BorrowOrder extends Order, Destination {
  storeId: number
  contactPhone: string
  lines: BorrowLine[]
  deliverTime?: string
}

export interface ReturnOrder extends Order {
  borrowId: number
  type: number
  attachments: Attachment[]
  lines: { materialId: number; quantity: number; attachments: Attachment[] }[]
  settleTime?: string
  /**
   * The number of the sale, repair or truck check from which the return order comes, and the id of the sale, of the
   * repair's line or of the check.
   */
  bizNo?: string
  sourceId?: number
}
