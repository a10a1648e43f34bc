import { factoryService } from '@/api/audience'
import {
  canPayBy,
  paymentStatuses,
  paymentStatusNames,
  payWayNames,
  payWays,
  type BusiType,
  type PaymentOrder as Shown,
  type PaymentStatus,
  type PayWay,
} from '@/api/serviceStation/payment'
import { nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { orderNumber } from '@server/core/orderNumbers'
import { organisations } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { Registry } from '@server/core/registry'
import { newSecret } from '@server/core/secret'
import { isIn } from '@server/core/serve'
import { orgWithTaxNo } from '@server/office/wallet'
import type { Customer } from '../customers'

stationDictionaries.add({
  payment_order_status: paymentStatusNames.entries(),
  pay_tools: payWayNames.entries(),
})

/** What is to be paid for, by whom and how. */
export interface Bill {
  orgId: number
  busiType: BusiType
  linkBusiId: number
  linkBusiNo: string
  customer: Customer
  payWay: PayWay
  cents: number
  /** The member who collects. Without one, the whole station does. */
  collectorId?: number
}

export interface PaymentOrder extends Bill {
  orderNo: string
  /** Can't be guessed: the payer's page goes by it. */
  tradeNo: string
  status: PaymentStatus
  paidCents: number
  /** Of settlements that wait for their approval. */
  heldCents?: number
  /** It stands in the books for an invoice, paid or not. */
  isPosted?: boolean
  /** What of it was drawn on the buyer's credit. */
  creditCents?: number
  refundedCents?: number
  createTime: string
  payTime?: string
}

export const newPayment = (bill: Bill, createTime = nowText()): PaymentOrder => ({
  ...bill,
  orderNo: orderNumber('ZF', createTime),
  tradeNo: newSecret(),
  status: paymentStatuses.unpaid,
  paidCents: 0,
  createTime,
})

/** What the order behind a payment tells of itself. */
type Described = Partial<Shown> &
  Pick<Shown, 'contactMan' | 'contactPhone'> & { typeName: string; statusName: string }

interface Kind {
  describe: (linkBusiId: number) => Described
  cancelled?: (payment: Stored<PaymentOrder>) => void
  /** Where not all of a payment can be invoiced: the ids of those of its things that can, each with its cents. */
  invoiceable?: (payment: Stored<PaymentOrder>) => { id: number; cents: number }[]
  /** What follows once a payment order is paid in full. */
  paid: (payment: Stored<PaymentOrder>) => void
  demo: () => PaymentOrder[]
}
const kinds = new Registry<BusiType, Kind>('kind of payment')
/** Declares something that is paid for. */
export const paymentKind = kinds.add.bind(kinds)

export const kindOf = ({ busiType }: Bill) => kinds.get(busiType)!

export const paymentOrders = collection<PaymentOrder>('paymentOrders', () =>
  [...kinds.values()].flatMap(kind => kind.demo()),
)
export const seenPayments = visible(
  paymentOrders,
  '支付单',
  (payment, call) => payment.orgId === call.org.id || isIn(factoryService, call),
)

/** Only the organisation that collects changes a payment. */
export const ourPayments = visible(paymentOrders, '支付单', (payment, { org }) => payment.orgId === org.id)

/** The organisation that the customer is, if any. Only such a one has credit. */
export const buyerOf = ({ customer }: Bill) => orgWithTaxNo(customer.taxNo)

function checkPayWay(bill: Bill) {
  refuseUnless(
    canPayBy(bill.busiType, bill.payWay),
    `该订单不支持${stationDictionaries.textOf('pay_tools', bill.payWay)}`,
  )
  refuseUnless(bill.payWay !== payWays.onCredit || buyerOf(bill), '该客户没有授信账户，不能使用授信支付')
}

export function openPayment(bill: Bill) {
  checkPayWay(bill)
  return paymentOrders.insert(newPayment(bill))
}

/** For seeds. */
export const paidAt = (payTime: string, bill: Bill): PaymentOrder => ({
  ...newPayment(bill, payTime),
  status: paymentStatuses.paid,
  paidCents: bill.cents,
  payTime,
})

/** The one that isn't cancelled. */
export const paymentOf = (busiType: BusiType, linkBusiId: number) =>
  paymentOrders
    .where('linkBusiId', linkBusiId)
    .find(one => one.busiType === busiType && one.status !== paymentStatuses.cancelled)

/** What is neither paid nor promised by a settlement. */
export const owed = ({ cents, paidCents, heldCents = 0 }: PaymentOrder) => cents - paidCents - heldCents
export const isPosted = (one: PaymentOrder) => Boolean(one.isPosted || one.paidCents || one.heldCents)
export const refuseUnlessOpen = ({ status }: PaymentOrder) =>
  refuseUnless(status === paymentStatuses.unpaid, '该支付单已支付或已取消')

/** Books money that has come, at most what is owed. Answers with the cents that it took. */
export function book(payment: Stored<PaymentOrder>, offered: number) {
  refuseUnlessOpen(payment)
  const cents = Math.min(offered, owed(payment))
  const after = paymentOrders.update(payment.id, { paidCents: payment.paidCents + cents })
  if (after.paidCents === after.cents)
    kindOf(after).paid(paymentOrders.update(after.id, { status: paymentStatuses.paid, payTime: nowText() }))
  return cents
}

/** Where all of it has come in one way, that is named: a colleague may have chosen another meanwhile. */
export function cameBy(payWay: PayWay, { id, cents }: Stored<PaymentOrder>, booked: number) {
  if (booked === cents) paymentOrders.update(id, { payWay })
}

export function cancelPayment(payment: Stored<PaymentOrder>) {
  refuseUnlessOpen(payment)
  refuseUnless(!isPosted(payment), '该支付单已有款项入账，不能取消')
  const after = paymentOrders.update(payment.id, { status: paymentStatuses.cancelled })
  kindOf(after).cancelled?.(after)
}

export function changeWay(payment: Stored<PaymentOrder>, payWay: PayWay) {
  refuseUnlessOpen(payment)
  checkPayWay({ ...payment, payWay })
  return paymentOrders.update(payment.id, { payWay })
}

/** Where transfers to a station go. */
export const payeeOf = (orgId: number) => ({
  accountName: organisations.get(orgId)!.name,
  accountNo: `62008800${String(orgId).padStart(8, '0')}`,
  bank: '岚川银行港城支行',
  bankCode: '313331000014',
})
