/*
 * Keeps payment orders and books incoming money against them in whole cents. Money comes in by a
 * scanned code or by a bank transfer, and both ways end in book, which takes no more than is owed
 * and, at zero, hands the paid order to the handler registered for its kind of business. For a
 * scan, the collector gets a form, trades it for a QR code of the payer's page, and posting that
 * page books the rest owed. For a transfer, a voucher is matched with the bank flows, and
 * settlements remember what was taken, so one transfer can serve several orders.
 */
import { createHash } from 'node:crypto'
import dayjs from 'dayjs'
import { isEqual, omit, sumBy } from 'es-toolkit'
import { toDataURL } from 'qrcode'
import { anyOf, factory } from '@/api/audience'
import {
  addPaymentVoucher,
  getScanOrder,
  gotoCostPay,
  isTransferAmount,
  type BusiType,
  type PaymentStatus,
  type PaymentVoucherForm,
  type PayWay,
  type ScanPayForm,
} from '@/api/serviceStation/payment'
import { homeStations } from '@/api/serviceStation/serviceOrder'
import { fixed, round, times } from '@/utils/money'
import { now, nowText } from '@server/core/clock'
import { collection, transaction, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { storedFile } from '@server/core/files'
import { html, htmlPage } from '@server/core/html'
import { orderNumber } from '@server/core/orderNumbers'
import { organisations } from '@server/core/people'
import { visible } from '@server/core/records'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { Registry } from '@server/core/registry'
import { newSecret } from '@server/core/secret'
import { isIn, route, serve } from '@server/core/serve'
import { demoStations } from './serviceOrder/cast'

stationDictionaries.add({
  payment_order_status: { 100: '待支付', 110: '已支付', 120: '已取消', 130: '已退款' },
  pay_tools: [
    [0, '线下支付'],
    [21, '对公转账'],
    [6, '授信支付'],
    [10, '扫码支付'],
  ],
})

/**
 * Rounding gives whole cents, so amounts can be compared with === and subtracted without
 * fractions: 300.5 yuan become 30050.
 */
export const toCents = (yuan: number | string) => round(times(yuan, 100), 0)
export const toYuan = (cents: number) => cents / 100

/** What is to be paid for, by whom and how. */
export interface Bill {
  orgId: number
  busiType: BusiType
  linkBusiId: number
  linkBusiNo: string
  crmNo: string
  customerName: string
  payWay: PayWay
  cents: number
}

export interface PaymentOrder extends Bill {
  orderNo: string
  /** Can't be guessed: the payer's page goes by it. */
  tradeNo: string
  status: PaymentStatus
  paidCents: number
  createTime: string
  payTime?: string
}

/**
 * The fields after the spread win over the bill's, so an order starts open with nothing paid. This
 * only builds the object; storing it is up to the caller.
 */
export const newPayment = (bill: Bill): PaymentOrder => ({
  ...bill,
  orderNo: orderNumber('ZF'),
  tradeNo: newSecret(),
  status: 100,
  paidCents: 0,
  createTime: nowText(),
})

interface Kind {
  /** What follows once a payment order is paid in full. */
  paid: (payment: Stored<PaymentOrder>) => void
  /**
   * Gives the example orders of this kind. They are gathered by the callback of paymentOrders, so
   * a kind has to be registered before that runs.
   */
  demo: () => PaymentOrder[]
}
const kinds = new Registry<BusiType, Kind>('kind of payment')
/** Declares something that is paid for. */
export const paymentKind = kinds.add.bind(kinds)

export const paymentOrders = collection<PaymentOrder>('paymentOrders', () =>
  [...kinds.values()].flatMap(kind => kind.demo()),
)
/**
 * A station sees the orders that carry its own orgId, while factory callers see those of all
 * stations.
 */
export const seenPayments = visible(
  paymentOrders,
  '支付单',
  (payment, call) => payment.orgId === call.org.id || isIn(factory, call),
)

/** The one that isn't cancelled. */
export const paymentOf = (busiType: BusiType, linkBusiId: number) =>
  paymentOrders.find(one => one.busiType === busiType && one.linkBusiId === linkBusiId && one.status !== 120)

/**
 * With 20000 cents billed and 5000 paid, 15000 are owed.
 */
const owed = ({ cents, paidCents }: PaymentOrder) => cents - paidCents
const refuseUnlessOpen = ({ status }: PaymentOrder) => refuseUnless(status === 100, '该支付单已支付或已取消')

/** Books money that has come, at most what is owed. Answers with the cents that it took. */
export function book(payment: Stored<PaymentOrder>, offered: number) {
  refuseUnlessOpen(payment)
  // If 15000 are owed and 20000 offered, 15000 are booked and returned; the caller has to keep
  // account of the other 5000.
  const cents = Math.min(offered, owed(payment))
  // The check below needs the new paidCents, so it works on the record that update returns and not
  // on the argument.
  const after = paymentOrders.update(payment.id, { paidCents: payment.paidCents + cents })
  // Zero owed is falsy, which makes this the full payment. The handler receives the order already
  // at status 110 with its pay time, and a partly paid order stays open at 100.
  if (!owed(after))
    kinds.get(after.busiType)?.paid(paymentOrders.update(after.id, { status: 110, payTime: nowText() }))
  return cents
}

/** Where transfers to a station go. */
export const payeeOf = (orgId: number) => ({
  accountName: organisations.get(orgId)!.name,
  accountNo: `62008800${String(orgId).padStart(8, '0')}`,
  bank: '岚川银行港城支行',
})

// By code

export function scanFormOf(payment: Stored<PaymentOrder>): ScanPayForm {
  refuseUnlessOpen(payment)
  const { orderNo, tradeNo, linkBusiNo, cents, orgId } = payment
  // bizAmount is the whole bill and payAmount the rest: 200 yuan with 50 paid give 200 and 150.
  // The hash covers the trade number and the rest owed, so it changes with each partial payment.
  return {
    busiSn: orderNo,
    tradeNo,
    bizNo: linkBusiNo,
    bizAmount: toYuan(cents),
    payAmount: toYuan(owed(payment)),
    sign: createHash('sha256')
      .update(`${tradeNo} ${owed(payment)}`)
      .digest('hex'),
    merchantPubId: `M${orgId}`,
  }
}

const collectors = anyOf(homeStations, factory)

serve(gotoCostPay, collectors, ({ orderId }, call) => ({
  data: scanFormOf(seenPayments(call).need(orderId)),
}))

serve(getScanOrder, collectors, async (form, call) => {
  const payment = seenPayments(call).need(one => one.tradeNo === form.tradeNo)
  // The form is built afresh and compared field by field, so one handed out before a partial
  // payment is refused. payChannel is left out because scanFormOf doesn't produce it.
  refuseUnless(isEqual(omit(form, ['payChannel']), scanFormOf(payment)), '支付信息已变化，请重新发起支付')
  return {
    imgBase64: await toDataURL(call.address(`share/web/pay/${payment.tradeNo}`), { width: 440, margin: 1 }),
  }
})

/** Plays what the payer sees after scanning the code. */
function payersPage(tradeNo: string | undefined, pays: boolean) {
  const payment = paymentOrders.find(one => one.tradeNo === tradeNo)
  if (!payment) throw new Refusal('支付单不存在', 404, 404)
  // Posting again after payment books nothing, since the status is no longer 100. The transaction
  // keeps the booking and what the kind's handler does together.
  if (pays && payment.status === 100) transaction(() => book(payment, owed(payment)))
  // Read again because the booking above may have changed the status; the page then shows the
  // status text in place of the button.
  const { status, orgId, linkBusiNo } = paymentOrders.get(payment.id)!
  const action =
    status === 100
      ? html`<form method="post"><button>支付 ￥${fixed(toYuan(owed(payment)))}</button></form>`
      : html`<p>${stationDictionaries.textOf('payment_order_status', status)}</p>`
  return htmlPage(
    '收银台',
    html`<p>${payeeOf(orgId).accountName}<br /><small>${linkBusiNo}</small></p>
      ${action}`,
  )
}
// The page's form names no action and so posts to its own address: get only shows the order, post
// pays it.
for (const method of ['get', 'post'] as const)
  route(method, 'share/web/pay/{tradeNo}', http =>
    http.html(payersPage(http.req.param('tradeNo'), method === 'post')),
  )

// By transfer

/** A transfer that has reached a station's account. */
interface BankFlow {
  orgId: number
  bankAccountName: string
  bankAccountNo: string
  /** The day. */
  transDate: string
  /**
   * The full amount as it arrived. It isn't reduced when used; leftOf works out the rest.
   */
  cents: number
}

export const bankFlows = collection<BankFlow>('bankFlows', () =>
  demoStations.flatMap(orgId =>
    [30_000, 200_000].map(cents => ({
      orgId,
      bankAccountName: '恒远物流有限公司',
      bankAccountNo: '6222020200001234',
      transDate: dayjs(now()).format('YYYY-MM-DD'),
      cents,
    })),
  ),
)

/** What a payment order has taken from a transfer. */
export const settlements = collection<{
  flowId: number
  paymentOrderId: number
  cents: number
  voucherUrls: string[]
  time: string
}>('settlements')

/**
 * Of a transfer of 200000 cents with one settlement of 150000, 50000 are left.
 */
const leftOf = (flow: Stored<BankFlow>) =>
  flow.cents -
  sumBy(
    settlements.all(one => one.flowId === flow.id),
    one => one.cents,
  )

/** Books the transfer that a voucher names. Answers with the yuan that it took. */
export function bookVoucher(payment: Stored<PaymentOrder>, voucher: PaymentVoucherForm) {
  const voucherUrls = voucher.attachUrlList.map(({ url }) => url)
  refuseUnless(isTransferAmount(voucher.transAmt), '金额输入有误')
  // At least one attachment is needed, and each must be a file that the server has stored.
  refuseUnless(voucherUrls.length && voucherUrls.every(storedFile), '请上传支付凭证')
  // The account number may be typed with spaces, and the voucher's date may carry a time after the
  // day. The amount has to equal the whole transfer, even if part of it is used or less is owed.
  const named = bankFlows.all(
    flow =>
      flow.orgId === payment.orgId &&
      flow.bankAccountName === voucher.bankAccountName.trim() &&
      flow.bankAccountNo === voucher.bankAccountNo.replace(/\s/g, '') &&
      voucher.transDate.startsWith(flow.transDate) &&
      flow.cents === toCents(voucher.transAmt),
  )
  refuseUnless(named.length, '未查询到对应的银行流水，请核对凭证信息')
  // leftOf serves as the test, as 0 cents left is falsy. Among several equal transfers the first
  // with money left is taken.
  const flow = named.find(leftOf)
  refuseUnless(flow, '该笔银行流水已用完')
  // Booking comes first because the settlement must record what was really taken, which can be
  // less than the transfer has left.
  const cents = book(payment, leftOf(flow))
  settlements.insert({ flowId: flow.id, paymentOrderId: payment.id, cents, voucherUrls, time: nowText() })
  return toYuan(cents)
}

serve(addPaymentVoucher, homeStations, (voucher, call) =>
  bookVoucher(seenPayments(call).need(voucher.paymentOrderId), voucher),
)
