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

/** A sum to be paid, with its payer and the way of payment. */
export interface Bill {
  orgId: number
  busiType: BusiType
  linkBusiId: number
  linkBusiNo: string
  customer: Customer
  payWay: PayWay
  cents: number
  /** The member who collects the money. Without one, the whole station does. */
  collectorId?: number
}

export interface PaymentOrder extends Bill {
  orderNo: string
  /** The secret in the address of the payer's page. */
  tradeNo: string
  status: PaymentStatus
  paidCents: number
  /** The cents in settlements that wait for their approval. */
  heldCents?: number
  /** Whether the payment has an invoice that hasn't failed. It may have one before it is paid. */
  hasInvoice?: boolean
  /** The cents that were drawn on the buyer's credit. */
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

/** The fields that the order behind a payment gives to the payment's pages. */
type Described = Partial<Shown> &
  Pick<Shown, 'contactMan' | 'contactPhone'> & { typeName: string; statusName: string }

interface Kind {
  describe: (linkBusiId: number) => Described
  cancelled?: (payment: Stored<PaymentOrder>) => void
  /** For a payment that can only partly be invoiced: the ids of the things that can, each with its cents. */
  invoiceable?: (payment: Stored<PaymentOrder>) => { id: number; cents: number }[]
  /** Called when a payment is paid in full. */
  paid: (payment: Stored<PaymentOrder>) => void
  demo: () => PaymentOrder[]
}
const kinds = new Registry<BusiType, Kind>('kind of payment')
/** Declares a kind of thing that is paid for. */
export const paymentKind = kinds.add.bind(kinds)

/** What the payment is for. */
export const kindOf = ({ busiType }: Bill) => kinds.get(busiType)!

export const paymentOrders = collection<PaymentOrder>('paymentOrders', () =>
  [...kinds.values()].flatMap(kind => kind.demo()),
)
export const seenPayments = visible(
  paymentOrders,
  '支付单',
  (payment, call) => payment.orgId === call.org.id || isIn(factoryService, call),
)

/** Payments as the organisation sees them that collects them. Only it can change them. */
export const ourPayments = visible(paymentOrders, '支付单', (payment, { org }) => payment.orgId === org.id)

/** The organisation that is the customer, if he is one. Only organisations have credit. */
export const buyerOf = ({ customer }: Bill) => orgWithTaxNo(customer.taxNo)

function checkPayWay(bill: Bill) {
  refuseUnless(
    canPayBy(bill.busiType, bill.payWay),
    `该订单不支持${stationDictionaries.textOf('pay_tools', bill.payWay)}`,
  )
  refuseUnless(bill.payWay !== payWays.onCredit || buyerOf(bill), '该客户没有授信账户，不能使用授信支付')
}

/** Stores a new payment for a bill, which its payer can pay from now on. */
export function openPayment(bill: Bill) {
  checkPayWay(bill)
  return paymentOrders.insert(newPayment(bill))
}

/** A payment that was paid at this time, for seeds. */
export const paidAt = (payTime: string, bill: Bill): PaymentOrder => ({
  ...newPayment(bill, payTime),
  status: paymentStatuses.paid,
  paidCents: bill.cents,
  payTime,
})

/** The payment of an order, unless it is cancelled. */
export const paymentOf = (busiType: BusiType, linkBusiId: number) =>
  paymentOrders
    .where('linkBusiId', linkBusiId)
    .find(one => one.busiType === busiType && one.status !== paymentStatuses.cancelled)

/** The cents that are neither paid nor in a waiting settlement. */
export const owed = ({ cents, paidCents, heldCents = 0 }: PaymentOrder) => cents - paidCents - heldCents
/** Whether the payment is in the books, so that it can't be cancelled. */
export const isPosted = (one: PaymentOrder) => Boolean(one.hasInvoice || one.paidCents || one.heldCents)
export const refuseUnlessOpen = ({ status }: PaymentOrder) =>
  refuseUnless(status === paymentStatuses.unpaid, '该支付单已支付或已取消')

/** Books received money, at most what is owed, and returns the cents that were taken. */
export function bookMoney(payment: Stored<PaymentOrder>, offered: number) {
  refuseUnlessOpen(payment)
  const cents = Math.min(offered, owed(payment))
  const after = paymentOrders.update(payment.id, { paidCents: payment.paidCents + cents })
  if (after.paidCents === after.cents)
    kindOf(after).paid(paymentOrders.update(after.id, { status: paymentStatuses.paid, payTime: nowText() }))
  return cents
}

/** Corrects the chosen pay way of a payment if the whole sum has come in another one. */
export function correctPayWay({ id, cents }: Stored<PaymentOrder>, payWay: PayWay, centsInThisWay: number) {
  if (centsInThisWay === cents) paymentOrders.update(id, { payWay })
}

export function cancelPayment(payment: Stored<PaymentOrder>) {
  refuseUnlessOpen(payment)
  refuseUnless(!isPosted(payment), '该支付单已有款项入账，不能取消')
  const after = paymentOrders.update(payment.id, { status: paymentStatuses.cancelled })
  kindOf(after).cancelled?.(after)
}

export function changePayWay(payment: Stored<PaymentOrder>, payWay: PayWay) {
  refuseUnlessOpen(payment)
  checkPayWay({ ...payment, payWay })
  return paymentOrders.update(payment.id, { payWay })
}

/** The account for transfers to a station. */
export const payeeOf = (orgId: number) => ({
  accountName: organisations.get(orgId)!.name,
  accountNo: `62008800${String(orgId).padStart(8, '0')}`,
  bank: '岚川银行港城支行',
  bankCode: '313331000014',
})
