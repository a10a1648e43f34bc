import type { PayStatus } from '@/api/marketing/salesContract'
import type { DeliveType } from '@/api/marketing/shippingReceipt'

export interface ContractProduct {
  modelCode: string
  modelName: string
  /** In yuan. */
  unitPrice: number
  quantity: number
}

/** A sales contract, as another system has written it. How far it is fulfilled follows from its orders. */
export interface Contract {
  contractNumber: string
  /** The customer, in the sales book. */
  customerId: number
  buyer: string
  actualBuyer: string
  /** The member who has sold the trucks. */
  ownerId: number
  createTime: string
  /** "YYYY-MM-DD". Missing while the contract is in review. */
  signDate?: string
  /** The place to which the trucks go. */
  destination: string
  cityCode: string
  products: ContractProduct[]
}

export type OrderStatus = '待付款' | '已付定金' | '生产中' | '待发货' | '待签收' | '已完成'

/** One truck of a contract, from the order to the buyer's yard. Times are "YYYY-MM-DD HH:mm:ss". */
export interface SaleOrder {
  orderNo: string
  contractId: number
  modelCode: string
  modelName: string
  status: OrderStatus
  payStatus: PayStatus
  deliveType: DeliveType
  createTime: string
  /** From "生产中" on. */
  vin?: string
  /** From "待发货" on. */
  producedAt?: string
  /** From "待签收" on. The contract counts the truck as shipped from then on. */
  shippedAt?: string
  /** True if the buyer was of class V until the truck left. */
  isReversal?: boolean
  /** From "已完成" on. */
  signedAt?: string
}
