import { ok200, post } from '@/api/operation'

/** Unpaid, paid, cancelled, refunded. */
export type PaymentStatus = 100 | 110 | 120 | 130
/** Offline, by code, by transfer, on credit. */
export type PayWay = 0 | 10 | 21 | 6
/** What is paid: a service order's costs, a terminal sale, a coupon order. */
export type BusiType = 1 | 2 | 3

/** What a payment code is made from. */
export interface ScanPayForm {
  busiSn: string
  tradeNo: string
  bizNo: string
  bizAmount: number
  payAmount: number
  sign: string
  merchantPubId: string
}

/** The proof of a bank transfer. */
export interface PaymentVoucherForm {
  paymentOrderId: number
  bankAccountName: string
  bankAccountNo: string
  transDate: string
  transAmt: string
  attachUrlList: { url: string; urlKey: string }[]
  voucherUrl: string
}

/** Above 0, with at most nine whole digits and two decimals, and no needless zero. */
export const isTransferAmount = (text: string) => /^([1-9]\d{0,8}(\.\d?[1-9])?|0\.\d?[1-9])$/.test(text)

const v1 = 'api/4s/app/v1'

/** The `orderId` is the payment order's. */
export const gotoCostPay = post<{ orderId: number }, { data: ScanPayForm }>(`${v1}/gotoCostPay`)
export const getScanOrder = post<ScanPayForm & { payChannel: 'CHINAUMS_SCAN' }, { imgBase64: string }>(
  `${v1}/getScanOrder`,
  ok200,
)
/** Answers with the yuan that were booked. */
export const addPaymentVoucher = post<PaymentVoucherForm, number>(`${v1}/addPaymentVoucher`)
