import type { SaleTerms, TerminalSalesOrder } from '@/api/serviceStation/terminalSales'
import type { Customer } from '../customers'

export interface SaleLine {
  materialId: number
  quantity: number
  /** The price of one piece, before the discount. */
  cents: number
  /** How many have been returned. */
  returned?: number
  fromContract?: boolean
  /** For borrowed parts: how many each borrow order gives. */
  shares?: { borrowId: number; quantity: number }[]
}

export interface Sale extends Pick<TerminalSalesOrder, 'status' | 'auditStatus'> {
  orgId: number
  memberId: number
  orderNo: string
  auditId?: number
  createTime: string
  customer: Customer
  terms: SaleTerms
  lines: SaleLine[]
  /** The fraction of the price that is paid, if no amount is taken off. */
  discount: number
  reduceCents?: number
  /** Pictures that justify the discount. */
  attachments: string[]
  signImages: string[]
  cancelReason?: string
}
