/*
 * Serves requests about payment orders: reading the payment of a business order, listing payments,
 * changing the way of paying, cancelling, adding vouchers and confirming that money has arrived. A
 * request that names a business order is first turned into the id of that order's latest payment.
 * Reading pages then look it up through a gate open to seller, buyer and factory, while requests
 * that change a payment go through `ourPayments`. Confirming draws on the bank flows still unused
 * for the payment and settles them one after another. Sums are kept in cents and leave as yuan.
 */
import { omit, pick, sumBy } from 'es-toolkit'
import { factoryService, homeStations, serviceStaff } from '@/api/audience'
import { invoiceFlags } from '@/api/serviceStation/customer'
import * as api from '@/api/serviceStation/payment'
import type { Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { members, nameOf, organisations } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { toYuan } from '../cents'
import {
  buyerOf,
  cancelPayment,
  changePayWay,
  isPosted,
  kindOf,
  ourPayments,
  owed,
  payeeOf,
  paymentOrders,
  refuseUnlessOpen,
  type PaymentOrder,
} from '.'
import { payersCode } from './byCode'
import { bankFlows, bookVoucher, leftOf, settle, validSettlements, unusedFlowsOf } from './flows'
import { hasToInvoice, isInvoiced } from './invoicing'

/** Payments as the seller, the buyer and the factory may read them. */
const seenByBothSides = visible(
  paymentOrders,
  '支付单',
  (one, call) => one.orgId === call.org.id || isIn(factoryService, call) || buyerOf(one) === call.org.id,
)

/** The id of an order's latest payment. Those before it are cancelled. */
const latestIdFor = ({ busiId, busiType }: api.Business) =>
  paymentOrders.where('linkBusiId', busiId).findLast(one => one.busiType === busiType)?.id
/**
 * The latest payment may itself be cancelled, so a caller that needs an open one still has to
 * check its status.
 */
const ourPaymentFor = (business: api.Business, call: Call) => ourPayments(call).need(latestIdFor(business))

// The order of the spreads decides the result. What the kind of order describes can replace fields
// set above it, the default `invoiceFlag` included, and an invoice already asked for overrides
// both. Spreading `false` adds nothing.
serve(api.getConfirmPayPageInfo, serviceStaff, (business, call) => {
  const payment = seenByBothSides(call).need(latestIdFor(business))
  return {
    ...pick(payment, ['payWay', 'createTime']),
    ...pick(payment.customer, ['customerName', 'crmNo']),
    paymentOrderId: payment.id,
    orderId: payment.linkBusiId,
    orderNo: payment.linkBusiNo,
    paymentStatus: payment.status,
    orderAmount: toYuan(payment.cents),
    actualAmount: toYuan(payment.cents),
    paidAmount: toYuan(payment.paidCents),
    refundAmount: toYuan(payment.refundedCents ?? 0),
    remainToPayAmount: toYuan(owed(payment)),
    supplierId: payment.orgId,
    creatorName: (members.get(payment.collectorId) ?? organisations.get(payment.orgId)!).name,
    invoiceFlag: invoiceFlags.wanted,
    ...omit(kindOf(payment).describe(payment.linkBusiId), ['typeName', 'statusName']),
    ...(isInvoiced(payment) && { invoiceFlag: invoiceFlags.requested }),
  }
})

serve(api.getPayInfo, serviceStaff, (business, call) => {
  const { id, orgId } = seenByBothSides(call).need(latestIdFor(business))
  const { accountName, accountNo, bank, bankCode } = payeeOf(orgId)
  return {
    payeeAccount: accountNo,
    payeeName: accountName,
    payeeBankAccount: bank,
    payeeBankCode: bankCode,
    flowList: validSettlements(one => one.paymentOrderId === id).map(one => {
      // A flow may be larger than what was settled from it here: if 300 of a transfer of 500 yuan
      // went to this payment, `transAmt` is 500 and `amount` is 300.
      const flow = bankFlows.get(one.flowId)!
      return {
        ...pick(flow, ['bankAccountName', 'bankAccountNo']),
        id: one.id,
        bankBizNo: flow.statementCode,
        creatorName: nameOf(one.memberId),
        transAmt: toYuan(flow.cents),
        amount: toYuan(one.cents),
        voucherUrl: one.voucherUrls[0],
      }
    }),
  }
})

/**
 * An invoice already asked for is tested before the question whether one is due, so such a payment
 * shows as requested either way. `postingFlag` goes out as 1 or 0.
 */
const rowOf = (payment: Stored<PaymentOrder>): api.PaymentRow => ({
  ...pick(payment, [
    'id',
    'orderNo',
    'status',
    'linkBusiId',
    'linkBusiNo',
    'busiType',
    'payWay',
    'createTime',
  ]),
  ...pick(payment.customer, ['customerName', 'crmNo']),
  actualAmount: toYuan(payment.cents),
  refundAmount: toYuan(payment.refundedCents ?? 0),
  remainToPayAmount: toYuan(owed(payment)),
  invoiceFlag: isInvoiced(payment)
    ? invoiceFlags.requested
    : hasToInvoice(payment)
      ? invoiceFlags.wanted
      : invoiceFlags.unwanted,
  postingFlag: Number(isPosted(payment)),
})

/** A payment as its buyer sees it, with the time of his order in place of the payment's. */
const purchaseOf = (payment: Stored<PaymentOrder>): api.PaymentRow => ({
  ...rowOf(payment),
  ...pick(kindOf(payment).describe(payment.linkBusiId), ['createTime']),
})

// `queryClient` switches from the payments the organisation collects to those it has to make. With
// `onlyQuerySelf`, a payment without a collector counts as the member's own. `payWay` is compared
// with undefined so that a 0 still filters, whereas an empty status or type means no filter.
serve(api.getPaymentList, serviceStaff, (query, { org, member }) => {
  const { linkBusiNo, status, payWay, busiType, onlyQuerySelf, queryClient } = query
  const found = paymentOrders.all(
    one =>
      (queryClient ? buyerOf(one) : one.orgId) === org.id &&
      (!onlyQuerySelf || (one.collectorId ?? member.id) === member.id) &&
      (!status || one.status === status) &&
      (payWay === undefined || one.payWay === payWay) &&
      (!busiType || one.busiType === busiType) &&
      finds(linkBusiNo, one.linkBusiNo, one.orderNo, one.customer.customerName),
  )
  return pageOf(found.toReversed(), query, queryClient ? purchaseOf : rowOf)
})

serve(api.changePaymentWay, serviceStaff, ({ payWay, ...business }, call) =>
  Boolean(changePayWay(ourPaymentFor(business, call), payWay)),
)
serve(api.submitCancelPayment, serviceStaff, ({ id }, call) => cancelPayment(ourPayments(call).need(id)))
serve(api.addPaymentVoucher, homeStations, (voucher, call) =>
  bookVoucher(ourPayments(call).need(voucher.paymentOrderId), voucher, call),
)

serve(api.submitPayInfo, serviceStaff, (business, call) => {
  const payment = ourPaymentFor(business, call)
  // Comes before the refusals, so a confirmation repeated after the payment is paid ends quietly.
  if (payment.status === api.paymentStatuses.paid) return
  refuseUnlessOpen(payment)
  refuseUnless(!payment.heldCents, '该支付单的解款正在审批中')
  const flows = unusedFlowsOf(payment)
  // The flows must cover the whole debt before the first one is touched. With 500 owed, flows with
  // 300 and 250 left pass, while 300 and 150 are refused and nothing is settled.
  refuseUnless(
    sumBy(flows, leftOf) >= owed(payment),
    payment.payWay === api.payWays.onCredit
      ? '授信支付需由客户在其订单中确认'
      : '尚未收到该客户的足额转账，请到账后再确认',
  )
  for (const flow of flows) {
    // Read again for each flow, because the settlement before it changes what is still owed.
    const rest = paymentOrders.get(payment.id)!
    // Once the debt is covered, the remaining flows stay untouched.
    if (owed(rest)) settle(rest, flow, { voucherUrls: [] }, call)
  }
})

// `busiType` carries the name of a page here, not a type. A page other than the work order's is
// taken to belong to a sale.
serve(api.getShareInfo, serviceStaff, ({ busiId, busiType: page }, call) => {
  const busiType = page === 'WORK_ORDER_PAY_PAGE' ? api.busiTypes.costs : api.busiTypes.sale
  return payersCode(seenByBothSides(call).need(latestIdFor({ busiId, busiType })), call)
})
