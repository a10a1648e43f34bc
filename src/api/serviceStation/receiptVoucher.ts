import { get, post, type Paging } from '@/api/operation'
import type { UploadForm } from '@/api/uploads'

/** A transfer that has reached a station's account. The fields with "op" are the payer's. */
export interface PaymentRecord {
  id: number
  statementCode: string
  statementDate: string
  statementTypeDesc: string
  statementAmount: number
  availableAmount: number
  accountingStatus: string
  opBankAccountName: string
  opBankAccountNo: string
  opBankName: string
  bankAccountName: string
  bankAccountNo: string
  bankName: string
  postScript: string
}

/** What one order has taken from a transfer. */
export interface TradeRecord {
  busiNo: string
  busiTypeName: string
  customerName: string
  contactPhone: string
  crmNo: string
  franchiseeName: string
  regionName?: string
  busiCreatorName?: string
  busiCreateTime?: string
  tradeAmount: number
  tradeCreatorName?: string
  tradeCreateTime?: string
  remark: string
  voucherFileUrl?: string
  thirdFileUrl?: string
  /** @extra The approval that a letter needs, which can be decided beside it. */
  auditId?: number
}

/** What shows that a transfer was made for certain payment orders. */
export interface Proof {
  statementCode: string
  voucherFileUrl: string
  /** The letter by which somebody else pays for the customer, or "". */
  thirdFileUrl: string
  remark: string
}

/** The last settlement of a payment order, while it waits or was rejected. */
export interface ReceiptPaymentInfo {
  voucherUrl?: string
  thirdUrl?: string
  auditStatus?: string
  auditStatusDesc?: string
  currentAuditUserName?: string
  flowTradeDetail?: { tansInfo?: PaymentRecord }
}

const truckPay = 'api/4s/v1/app/shop/truck-pay'

/** Settles a payment order with a transfer: at once, or after an approval if it isn't the customer's own. */
export const saveReceiptVoucher = post<Proof & { paymentOrderId: number; withdrawalAmount?: number }>(
  `${truckPay}/submit-voucher`,
)
/** Only checks whether a transfer can pay several orders. Each is then settled by a `saveReceiptVoucher` of its own. */
export const batchTradeValid = post<Proof & { paymentOrderIdList: number[] }>(
  `${truckPay}/offline-batch-trade-valid`,
  { neverAsks: true },
)
export const getReceiptPaymentInfo = get<{ paymentOrderId: number }, ReceiptPaymentInfo>(
  `${truckPay}/processing-flow`,
)
export const getPaymentRecordDetail = get<
  { statementCode: string },
  { tansInfo?: PaymentRecord; tradeList?: TradeRecord[] }
>(`${truckPay}/flow-trade-detail`)
/** The transfers to the user's station. `status`, a code of "PAY_ACCOUNTED", tells whether one is used up. */
export const getPaymentRecordList = get<
  {
    paymentOrderId?: number
    opBankAccountName?: string
    beginDate?: string
    endDate?: string
    status?: string
  } & Paging,
  { list?: PaymentRecord[]; total?: number }
>('/api/4s/v1/app/truck/terminal-sell/ntis-transaction-history-query')

/** Without a `fileUrl` the upload has failed. `tansInfo` is the transfer that the picture shows, if that is found. */
export const uploadVoucher = post<
  UploadForm & { paymentOrderId?: string; statementCode?: string },
  { fileUrl?: string; tansInfo?: PaymentRecord; errorMsg?: string; message?: string }
>(`${truckPay}/upload`)

// In the `hostedFolder` of the public file host: blank letters for a payer who isn't the customer, and a sample receipt
export const fileTemplateList = ['公司替公司打款说明函模板', '个人替公司打款说明函模板']
export const sampleReceipt = '银行转账电子回单.jpeg'
export const hostedFolder = '国内服务'
