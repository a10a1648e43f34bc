/*
 * Serves the life of a sale after it is saved: listing, submitting for payment, voiding,
 * withdrawing an approval and signing for the goods. Submitting opens a payment order, and from
 * then on the payment module drives the sale through the hooks registered with `paymentKind` at
 * the end, which mark it paid and deliver its parts or put it back to saved. Sale and payment are
 * separate records joined by the sale's id, so a change to one has to be matched in the other.
 * Handlers that change a sale look it up through `ourSales`, while the detail views use the wider
 * `seenSales`.
 */
import { pick, uniq } from 'es-toolkit'
import { factoryService, serviceReaders, serviceStaff } from '@/api/audience'
import { invoiceChoiceOf, invoiceFlags } from '@/api/serviceStation/customer'
import { invoiceStatuses } from '@/api/serviceStation/invoice'
import {
  busiTypes,
  discountTypes,
  paymentStatuses,
  payWays,
  type Discount,
  type PayWay,
} from '@/api/serviceStation/payment'
import * as api from '@/api/serviceStation/terminalSales'
import { divide } from '@/utils/money'
import { endRequest, withdraw } from '@server/core/approvals'
import type { Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { requireFile } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { nameOf } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { addBonus } from '../bonus'
import { borrowOrders } from '../borrowOrder'
import { scanFormOf } from '../payment/byCode'
import { bookVoucher, validSettlements } from '../payment/flows'
import { batchOf, historyOf, invoiceOf } from '../payment/invoicing'
import { toYuan } from '../cents'
import {
  bookMoney,
  cancelPayment,
  changePayWay,
  isPosted,
  newPayment,
  openPayment,
  owed,
  paidAt,
  paymentKind,
  paymentOf,
} from '../payment'
import { materials } from '../catalogue'
import type { Order } from '../serviceOrder/kinds'
import { storehouses } from '../stock'
import { linkAccident } from './accidentLinks'
import { contracts, executableOf } from './contracts'
import { demoPayWayOf } from './demo'
import type { Sale } from './kinds'
import { returnOf } from './returns'
import {
  billFor,
  changeSale,
  deliver,
  isCleared,
  isPaid,
  ourSales,
  payableOf,
  salesOfCosts,
  sales,
  validSales,
  isValid,
  totalOf,
} from './sales'

const { saved, submitted, paid, signed, voided } = api.saleStatus
const { textOf } = stationDictionaries

/** Sales as the station sees them, and the factory, which approves discounts. */
const seenSales = visible(
  sales,
  '终端销售订单',
  (sale, call) => sale.orgId === call.org.id || isIn(factoryService, call),
  sale => sale.auditId,
)

/**
 * An amount taken off is also expressed as a fraction, so both kinds of discount can be shown
 * alike: 15000 cents payable of 20000 gives 0.75. A reduction of 0 counts as none, and the stored
 * fraction applies.
 */
const discountOf = (sale: Sale): Discount => ({
  discountType: sale.reduceCents ? discountTypes.byAmount : discountTypes.byFraction,
  discount: sale.reduceCents ? divide(payableOf(sale), totalOf(sale), 10) : sale.discount,
  reduceAmount: toYuan(sale.reduceCents ?? 0),
  discountAmount: toYuan(payableOf(sale)),
  attachUrlList: sale.attachments,
})

/**
 * The sold quantity isn't lowered by returns; returned pieces are given beside it.
 */
const soldLines = ({ lines }: Sale) =>
  lines.map(({ materialId, quantity, returned, cents, fromContract }) => ({
    ...pick(materials.get(materialId)!, ['materialNo', 'materialName', 'unit']),
    materialId,
    sellPrice: toYuan(cents),
    sellQuantity: quantity,
    returnedQuantity: returned,
    fromContract,
  }))

/**
 * The empty array makes `flatMap` drop an id whose borrow order isn't found.
 */
const borrowingsOf = ({ terms }: Sale) => terms.borrowIds.flatMap(id => borrowOrders.get(id) ?? [])

function answerOf(sale: Stored<Sale>): api.TerminalSalesOrder {
  const { id, terms, orderNo, customer } = sale
  // A saved sale may have no payment yet, so the amounts below fall back to 0 and the pay way
  // stays undefined.
  const payment = paymentOf(busiTypes.sale, id)
  const invoice = invoiceOf(payment)
  // The terms may hold null for the contract, which is turned into undefined for the lookup.
  const contract = contracts.get(terms.contractId ?? undefined)
  const toStorehouseName = storehouses.get(terms.toStorehouseId)?.name
  // The order of the spreads matters: the terms come first, so the sale's own fields and the keys
  // written out below win over them. That is how `invoiceFlag` can differ from the stored choice:
  // it says requested once an invoice exists, but returns to the customer's choice if that invoice
  // failed. A voucher can be added just while a transfer is unpaid and something is still owed.
  return {
    ...terms,
    ...pick(sale, ['id', 'orderNo', 'status', 'auditStatus', 'auditId', 'createTime', 'cancelReason']),
    ...batchOf(invoice),
    subBusiType: api.plainSale,
    requirementTypeDesc: textOf('termianl_requirement_type', terms.requirementType),
    payConditionName: textOf('pay_condition', terms.payCondition),
    contractUrlList: terms.contractUrlList,
    contractDiscount: contract && !sale.reduceCents ? { discountRate: contract.discountRate } : undefined,
    purchaserName: customer.customerName,
    receiveAddr: terms.fullAddress + terms.address,
    crmInfo: {
      ...pick(customer, ['id', 'orgType', 'taxNo', 'phone']),
      invoiceName: customer.customerName,
      idCard: customer.idNo,
      customerNo: customer.crmNo,
    },
    busiOrderDiscountDto: discountOf(sale),
    orderAmount: toYuan(totalOf(sale)),
    payAmount: toYuan(payableOf(sale)),
    paidAmount: toYuan(payment?.paidCents ?? 0),
    refundAmount: toYuan(payment?.refundedCents ?? 0),
    payWay: payment?.payWay,
    payTime: payment?.payTime,
    invoiceFlag:
      invoice && invoice.status !== invoiceStatuses.failed ? invoiceFlags.requested : terms.invoiceFlag,
    invoiceStatus: invoice?.status ?? invoiceStatuses.none,
    invoiceCode: invoice?.invoiceCode,
    invoiceHistoryInfo: historyOf(customer),
    busiReturnId: returnOf(id)?.id,
    supplierId: sale.orgId,
    creatorName: nameOf(sale.memberId),
    commitTime: sale.createTime,
    toStorehouseName,
    storehouseInfo: { toStorehouseName, borrowIds: terms.borrowIds },
    borrowInfos: borrowingsOf(sale).map(order => ({ id: order.id, borrowNo: order.orderNo })),
    deliverList: isPaid(sale)
      ? [{ sapSaleNo: orderNo.replace('XS', 'SO'), sapDeliverNo: orderNo.replace('XS', 'DN') }]
      : [],
    signImages: sale.signImages,
    voucherUrlList: validSettlements(one => one.paymentOrderId === payment?.id).flatMap(
      one => one.voucherUrls,
    ),
    addPaymentVoucherFlag:
      payment?.status === paymentStatuses.unpaid && payment.payWay === payWays.transfer && owed(payment) > 0,
  }
}

serve(api.terminalOrderList, serviceStaff, ({ subBusiTypeList, searchKey, statusList, ...page }, call) => {
  // Every sale here counts as a plain sale, so a type filter either lets them all through or, if
  // it doesn't include that type, yields nothing. An empty filter list doesn't restrict.
  const found = ourSales(call).all(
    ({ status, orderNo, terms, customer }) =>
      (!subBusiTypeList.length || subBusiTypeList.includes(api.plainSale)) &&
      (!statusList.length || statusList.includes(status)) &&
      finds(searchKey, orderNo, customer.customerName, terms.contactMan, terms.contactPhone),
  )
  // Reversed before paging, so that the sales stored last are on the first page.
  return pageOf(found.toReversed(), page, answerOf)
})
serve(api.terminalOrderDetail, serviceReaders, ({ orderId }, call) => {
  return answerOf(seenSales.readableBy(call).need(orderId))
})

serve(api.terminalSellParts, serviceReaders, ({ orderId: saleId }, call) => {
  const sale = seenSales.readableBy(call).need(saleId)
  // The sale itself is excepted from the contract's count, so the figure is the most this sale may
  // hold, not what could be added. With 10 agreed, 4 in other sales and 3 in this one, it is 6.
  const list = soldLines(sale).map(line => ({
    ...line,
    executableQuantity: line.fromContract
      ? executableOf(contracts.get(sale.terms.contractId!)!, line.materialId, saleId)
      : undefined,
  }))
  return { list }
})

/** Makes the payment order of a sale. If there is nothing to pay, it is paid at once. */
function submitSale(sale: Stored<Sale>, payWay: PayWay, { member }: Call) {
  // Checked before the general test for the saved status, which would otherwise tell the user that
  // a voided sale had been submitted.
  refuseUnless(sale.status !== voided, '该订单已作废')
  refuseUnless(sale.status === saved, '该订单已提交支付')
  // A sale that needs approval for its discount can't be charged until it has been cleared.
  refuseUnless(isCleared(sale), '该订单需审批通过后才能收款')
  const payment = openPayment({ ...billFor(sale, payWay), collectorId: member.id })
  // This has to come before the booking below. Booking a bill of 0 completes the payment and so
  // marks the sale paid, which a later write of the submitted status would undo.
  changeSale(sale.id, { status: submitted })
  if (!payment.cents) bookMoney(payment, 0)
  // Read again rather than returning `payment`, because the booking may have changed the record.
  return paymentOf(busiTypes.sale, sale.id)!
}

/** The sale's payment order in this pay way, made if there is none yet. */
function payBy(payWay: PayWay, orderId: number, call: Call) {
  // Looked up first, so that a sale of another station is refused before its payment is touched.
  const sale = ourSales(call).need(orderId)
  const payment = paymentOf(busiTypes.sale, orderId)
  // An existing payment just changes its pay way. The checks in `submitSale` apply to the first
  // submission, so a user can switch between code and transfer without submitting again.
  return payment ? changePayWay(payment, payWay) : submitSale(sale, payWay, call)
}

serve(api.submitTerminalOrder, serviceStaff, ({ orderId, invoiceFlag, payWay }, call) => {
  const { terms, customer } = ourSales(call).need(orderId)
  const { orgType, idNo } = customer
  // An enterprise must take an invoice. Other customers may decline it, but need an identity
  // number if they want one.
  if (orgType === 'ENTERPRISE') refuseUnless(invoiceFlag !== invoiceFlags.unwanted, '企业客户需要开票')
  else refuseUnless(invoiceFlag === invoiceFlags.unwanted || idNo, '开票需要客户的身份证号，请先编辑订单')
  // The choice is stored first, and the updated sale is what gets submitted, so the bill is made
  // from the new terms.
  submitSale(
    changeSale(orderId, { terms: { ...terms, invoiceFlag: invoiceChoiceOf(invoiceFlag) } }),
    payWay,
    call,
  )
})
serve(api.gotoPay, serviceStaff, ({ orderId }, call) => ({
  data: scanFormOf(payBy(payWays.byCode, orderId, call)),
}))
// `void` drops the payment order, so the caller gets no data back.
serve(api.gotoPublicAccount, serviceStaff, ({ orderId }, call) => void payBy(payWays.transfer, orderId, call))

serve(api.terminalSellAddPaymentVoucher, serviceStaff, (voucher, call) => {
  // Despite its name, `paymentOrderId` carries the sale's id here. It is looked up among the
  // station's sales, and the payment is found from there.
  const payment = paymentOf(busiTypes.sale, ourSales(call).need(voucher.paymentOrderId).id)
  refuseUnless(payment, '请先提交订单')
  return bookVoucher(payment, voucher, call)
})

function voidSale({ id, status }: Stored<Sale>, cancelReason: string) {
  // The status is the one from before the change. Cancelling the payment puts the sale back to
  // saved through the `cancelled` hook, so the voided status must be written afterwards or it
  // would be lost.
  if (status === submitted) cancelPayment(paymentOf(busiTypes.sale, id)!)
  // `linkAccident` needs the changed sale: it tests whether the sale is still valid, and takes an
  // invalid one off the lists of accident trucks.
  linkAccident(changeSale(id, { status: voided, cancelReason }))
}

serve(api.cancelTerminalOrder, serviceStaff, ({ orderId, cancelReason }, call) => {
  const sale = ourSales(call).need(orderId)
  const { status, auditStatus } = sale
  refuseUnless(cancelReason.trim(), '请输入原因')
  refuseUnless(status === saved || status === submitted, '该订单已支付或已作废')
  // A user has to withdraw the request himself first, whereas `giveUpSales` ends it for him.
  refuseUnless(auditStatus !== api.audit.waiting, '该订单正在审批中，请先撤回')
  voidSale(sale, cancelReason)
})

/** Voids the unpaid sales of a service order's parts. */
export function giveUpSales({ id: workOrderId }: Stored<Order>, reason: string) {
  for (const sale of salesOfCosts(workOrderId)) {
    const payment = paymentOf(busiTypes.sale, sale.id)
    // Sales for which money has been posted are left as they are, even if the sale isn't fully
    // paid yet.
    if (isPaid(sale) || (payment && isPosted(payment))) continue
    // The approval is closed with the same reason, so that no request stays open for a voided
    // sale.
    if (sale.auditStatus === api.audit.waiting) endRequest(sale.auditId, reason)
    voidSale(sale, reason)
  }
}

serve(api.withdrawTerminalOrderApproval, serviceStaff, ({ orderId }, call) => {
  const { auditStatus, auditId } = ourSales(call).need(orderId)
  refuseUnless(auditStatus === api.audit.waiting, '该订单不在审批中')
  // This acts on the approval request; the handler itself doesn't write the sale's audit status.
  withdraw(auditId, call.member)
})

serve(api.terminalOrderSign, serviceStaff, ({ orderId, signImages }, call) => {
  const sale = ourSales(call).need(orderId)
  refuseUnless(isPaid(sale), '订单支付后才能签收')
  // A paid sale stops being valid once everything has been returned, so being paid isn't enough to
  // sign.
  refuseUnless(isValid(sale), '该订单已全部退货，不能签收')
  refuseUnless(signImages.length, '请先上传附件')
  // New pictures join those already there, without repeats: a and b followed by b and c leave a, b
  // and c.
  changeSale(orderId, {
    status: signed,
    signImages: uniq([...sale.signImages, ...signImages.map(requireFile)]),
  })
})

// Tells the payment module how to treat payments whose business is a sale. In these hooks
// `linkBusiId` is the sale's id, while `id` in `invoiceable` is the payment's own.
paymentKind(busiTypes.sale, {
  describe(id) {
    const sale = sales.get(id)!
    // Reuses the full answer, so the payment page shows the same amounts and texts as the sale's
    // detail view.
    const order = answerOf(sale)
    return {
      ...pick(order, [
        'contactMan',
        'contactPhone',
        'receiveAddr',
        'remark',
        'creatorName',
        'createTime',
        'invoiceFlag',
      ]),
      ...pick(order, ['orderAmount', 'busiOrderDiscountDto', 'storehouseInfo', 'contractUrlList']),
      typeName: textOf('terminal_sell_type', order.subBusiType)!,
      statusName: textOf('terminal_sell_status', sale.status)!,
      orderStatus: sale.status,
      materialList: soldLines(sale),
    }
  },
  paid({ linkBusiId, cents }) {
    // The status changes before the parts go out. Parts of an unpaid sale are held, and
    // `moveStock` gives out just what no hold keeps.
    const sale = changeSale(linkBusiId, { status: paid })
    for (const { materialId, quantity } of sale.lines) deliver(sale, materialId, quantity)
    const busiTypeName = sale.terms.contractId ? '合同销售' : '终端销售'
    // A sale with nothing to pay still delivers its parts but earns no bonus.
    if (cents) addBonus({ orgId: sale.orgId, orderNo: sale.orderNo, busiTypeName, cents })
  },
  // Back to saved, so that the sale can be submitted again with a new payment.
  cancelled: ({ linkBusiId }) => void changeSale(linkBusiId, { status: saved }),
  invoiceable({ id, linkBusiId, cents, refundedCents = 0 }) {
    const saleReturn = returnOf(linkBusiId)
    const isBeingReturned = saleReturn && saleReturn.status !== api.returnStatus.done
    // Nothing can be invoiced while a return is under way, as the refund could still change the
    // sum, nor when everything was refunded. Otherwise the net amount counts: 10000 cents with
    // 2500 refunded leaves 7500.
    return isBeingReturned || cents === refundedCents ? [] : [{ id, cents: cents - refundedCents }]
  },
  demo: () =>
    validSales(sale => sale.status !== saved).map(sale => {
      // Saved sales have no payment, so they are filtered out above. Paid and signed ones get a
      // completed payment and submitted ones an open one, both dated to the sale's creation.
      const bill = billFor(sale, demoPayWayOf(sale))
      return isPaid(sale) ? paidAt(sale.createTime, bill) : newPayment(bill, sale.createTime)
    }),
})
