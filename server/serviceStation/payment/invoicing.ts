import { omit, pick, sumBy, uniq } from 'es-toolkit'
import { serviceStaff } from '@/api/audience'
import * as api from '@/api/serviceStation/invoice'
import { busiTypes, paymentStatuses, payWays, takesInvoice } from '@/api/serviceStation/payment'
import { fixed } from '@/utils/money'
import { nowText } from '@server/core/clock'
import { collection, transaction, type Stored } from '@server/core/database'
import { pdf } from '@server/core/documents'
import { demoFile, saveMadeFile } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { visible } from '@server/core/records'
import { Refusal, refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { slowWork } from '@server/core/slowWork'
import { unluckyTitle } from '../customers'
import { toYuan } from '../cents'
import { kindOf, ourPayments, paymentOf, paymentOrders, seenPayments, type PaymentOrder } from '.'
import { demoStations } from '../serviceOrder/cast'
import { demoSaleId } from '../terminalSales/cast'

type Payment = Stored<PaymentOrder>

interface Invoice {
  orgId: number
  crmNo: string
  invoiceCode: string
  /** The things on the invoice: whole payments, or things that they have paid. */
  items: { paymentId: number; id: number; cents: number }[]
  form: api.InvoiceForm
  status: api.InvoiceStatus
  applyTime: string
  invoiceTime?: string
  url?: string
}

const { issuing, failed, issued } = api.invoiceStatuses

const titleOf = ({ customer }: Payment): api.InvoiceForm => ({
  ...pick(customer, ['orgType', 'customerName', 'taxNo', 'idNo', 'phone']),
  invoiceType: api.invoiceTypes.ordinary,
  address: '',
  bank: '',
  bankAccount: '',
  email: '',
})

/** What a payment pays for, as far as it can be invoiced at all. */
function itemsOf(payment: Payment) {
  const things = kindOf(payment).invoiceable?.(payment) ?? [payment]
  return payment.status === paymentStatuses.cancelled
    ? []
    : things.map(({ id, cents }) => ({ paymentId: payment.id, id, cents }))
}

const demoInvoice = demoFile('电子发票.pdf', () => pdf('电子发票', ['发票内容：商品明细']))
const demoContact = {
  address: '岚川市物流园路 12 号',
  bank: '岚川商业银行',
  bankAccount: '6222020200005678',
  email: 'caiwu@fleet.example.cn',
}

export const invoices = collection<Invoice>('invoices', () =>
  demoStations.flatMap(orgId =>
    (['invoiced', 'invoiceFailed'] as const).map(name => {
      const payment = paymentOf(busiTypes.sale, demoSaleId(name, orgId))!
      const applyTime = payment.payTime!
      return {
        orgId,
        crmNo: payment.customer.crmNo,
        invoiceCode: orderNumber('FP', applyTime),
        items: [{ paymentId: payment.id, id: payment.id, cents: payment.cents }],
        form: { ...titleOf(payment), ...demoContact, rememberFlag: 1 },
        applyTime,
        status: name === 'invoiced' ? issued : failed,
        ...(name === 'invoiced' && { invoiceTime: applyTime, url: demoInvoice }),
      }
    }),
  ),
)
const ourInvoices = visible(invoices, '发票', (invoice, { org }) => invoice.orgId === org.id)

const invoicesOf = ({ id }: Payment) => invoices.all(one => one.items.some(item => item.paymentId === id))
export const invoiceOf = (payment?: Payment) => payment && invoicesOf(payment).at(-1)

/** The things of a payment that aren't on these invoices. */
const itemsNotOn = (some: Invoice[], payment: Payment) =>
  itemsOf(payment).filter(
    item =>
      !some.some(one => one.items.some(({ id, paymentId }) => id === item.id && paymentId === payment.id)),
  )
const itemsToInvoice = (payment: Payment) =>
  itemsNotOn(
    invoicesOf(payment).filter(one => one.status !== failed),
    payment,
  )

/** Whether a failed invoice can be issued again: all its things can still be invoiced for the same amounts. */
const canBeIssuedAgain = ({ status, items }: Invoice) =>
  status === failed &&
  items.every(({ paymentId, id, cents }) => {
    const payment = paymentOrders.get(paymentId)!
    return takesInvoice(payment) && itemsToInvoice(payment).some(one => one.id === id && one.cents === cents)
  })

/** Whether a payment is invoiced. A failed invoice counts only if it can be issued again. */
export function isInvoiced(payment: Payment) {
  const valid = invoicesOf(payment).filter(one => one.status !== failed || canBeIssuedAgain(one))
  return valid.length > 0 && !itemsNotOn(valid, payment).length
}

/** The contact fields of the customer's last invoice for which they were to be remembered. */
export function historyOf({ crmNo }: { crmNo: string }) {
  const last = invoices
    .where('crmNo', crmNo)
    .filter(one => Boolean(one.form.rememberFlag))
    .at(-1)
  return last && pick(last.form, ['address', 'phone', 'bank', 'bankAccount', 'email'])
}

/** The fields by which a page tells that an invoice has failed, and issues it again. */
export const batchOf = (invoice?: Stored<Invoice>) =>
  invoice && { batchStatus: Number(invoice.status !== failed), batchRecordId: invoice.id }

const amountOf = ({ items }: Pick<Invoice, 'items'>) => toYuan(sumBy(items, item => item.cents))

/** Sets an invoice's status. Its payments are in the books, paid or not, until it fails. */
function setStatus(id: number, status: typeof issuing | typeof failed) {
  for (const { paymentId } of invoices.update(id, { status }).items)
    paymentOrders.update(paymentId, { hasInvoice: status === issuing })
}

const startIssuing = slowWork<{ id: number }>('invoice', 10, async ({ id }) => {
  const invoice = invoices.get(id)!
  const { customerName, taxNo, invoiceRemark } = invoice.form
  const lines = [
    `发票号码：${invoice.invoiceCode}`,
    `购买方：${customerName} ${taxNo}`,
    `价税合计：${fixed(amountOf(invoice))} 元`,
    ...(invoiceRemark ? [`备注：${invoiceRemark}`] : []),
  ]
  const url = saveMadeFile(`${invoice.invoiceCode}.pdf`, await pdf('电子发票', lines))
  invoices.update(id, { status: issued, invoiceTime: nowText(), url })
})
const startFailing = slowWork<{ id: number }>('failingInvoice', 10, ({ id }) => setStatus(id, failed))

/** Whether something of a payment can still be invoiced. */
export const hasToInvoice = (payment: Payment) => amountOf({ items: itemsToInvoice(payment) }) > 0

/** The things of a payment that can be invoiced now. Refuses if there are none. */
function needItemsToInvoice(payment: Payment) {
  const { linkBusiNo } = payment
  refuseUnless(takesInvoice(payment), `订单 ${linkBusiNo} 未支付或已退款，不能开票`)
  const open = itemsToInvoice(payment)
  refuseUnless(open.length || !invoiceOf(payment), `订单 ${linkBusiNo} 已申请开票`)
  refuseUnless(amountOf({ items: open }), `订单 ${linkBusiNo} 暂无可开票金额`)
  return open
}

/** Applies for an invoice. It goes to the customer's own title, whatever the form says. */
function apply(payments: Payment[], sent: api.InvoiceForm) {
  const [first] = payments
  refuseUnless(first, '请至少选择一个订单')
  const form = { ...sent, ...pick(titleOf(first), ['orgType', 'customerName', 'taxNo', 'idNo']) }
  refuseUnless(
    payments.every(one => one.customer.crmNo === first.customer.crmNo),
    '请选择同一客户的订单',
  )
  refuseUnless(api.isComplete(form), '请完善开票信息')
  refuseWrong(api.invoiceChecks(form))
  refuseUnless(
    form.invoiceType === api.invoiceTypes.ordinary ||
      (form.invoiceType === api.invoiceTypes.special && form.orgType === 'ENTERPRISE'),
    '请选择可开具的发票类型',
  )

  const items = payments.flatMap(needItemsToInvoice)
  const { id } = invoices.insert({
    orgId: first.orgId,
    crmNo: first.customer.crmNo,
    invoiceCode: orderNumber('FP'),
    items,
    form,
    status: issuing,
    applyTime: nowText(),
  })
  setStatus(id, issuing)
  const start = form.customerName === unluckyTitle ? startFailing : startIssuing
  start({ id })
}

/** Runs the work, and returns its refusal, for operations that put refusals into their answer. */
function complaintOf(work: () => void) {
  try {
    transaction(work)
  } catch (error) {
    if (!(error instanceof Refusal) || error.status === 404) throw error
    return error.message
  }
}

serve(api.createInvoice, serviceStaff, ({ IT_INVOICE: { busiOrderId, ...form }, IT_ITEMS }, call) => {
  const payment = ourPayments(call).need(paymentOf(busiTypes.sale, busiOrderId)?.id)
  refuseUnless(IT_ITEMS.length, '开票明细不能为空')
  apply([payment], omit(form, ['id']))
})

serve(api.createServiceInvoice, serviceStaff, ({ orderId, ...form }, call) => {
  const message = complaintOf(() => apply([ourPayments(call).need(orderId)], form))
  return message ? { message } : undefined
})

serve(api.batchInvoice, serviceStaff, ({ orderIds, ...form }, call) =>
  complaintOf(() =>
    apply(
      uniq(orderIds).map(id => ourPayments(call).need(id)),
      form,
    ),
  ),
)

// The money isn't booked here but with the invoice, which is asked for next and may be refused.
serve(api.putOffLineVoice, serviceStaff, ({ id }, call) => {
  const { payWay, status } = ourPayments(call).need(id)
  refuseUnless(
    payWay === payWays.offline && status !== paymentStatuses.cancelled,
    '只有未取消的线下支付单可以过账',
  )
})

serve(api.recreateInvoice, serviceStaff, ({ batchRecordId: id }, call) => {
  if (!canBeIssuedAgain(ourInvoices(call).need(id)))
    return '该订单已重新申请开票、已退货或待支付，不能重新开票'
  setStatus(id, issuing)
  startIssuing({ id })
})

// What the form for an invoice begins with. The invoice itself comes from `getInvoiceServiceDetail`.
serve(api.getServiceInvoiceDetail, serviceStaff, ({ id }, call) => {
  const payment = ourPayments(call).need(id)
  needItemsToInvoice(payment)
  return { ...titleOf(payment), invoiceHistoryInfo: historyOf(payment.customer) }
})

const filesOf = (payment: Payment) => invoicesOf(payment).flatMap(({ url }) => url ?? [])

serve(api.getInvoiceServiceDetail, serviceStaff, ({ linkBusiId, busiType }, call) => {
  const payment = seenPayments(call).need(
    one =>
      one.linkBusiId === linkBusiId &&
      one.status !== paymentStatuses.cancelled &&
      (busiType ?? one.busiType) === one.busiType,
  )
  const order = kindOf(payment).describe(linkBusiId)
  const invoice = invoiceOf(payment)
  return {
    ...pick(order, ['contactMan', 'contactPhone']),
    ...batchOf(invoice),
    actualAmount: amountOf(invoice ?? { items: itemsOf(payment) }),
    orderAmount: order.orderAmount ?? toYuan(payment.cents),
    linkBusiNo: payment.linkBusiNo,
    workOrderStatusName: order.statusName,
    workOrderTypeName: order.typeName,
    pdfUrlList: filesOf(payment),
    invoiceInfo: invoice && {
      ...invoice.form,
      ...pick(invoice, ['status', 'applyTime', 'invoiceTime']),
      invoiceName: invoice.form.customerName,
    },
  }
})

serve(api.queryInvoice, serviceStaff, ({ IT_INVOICE }, call) => {
  const payment = seenPayments(call).need(paymentOf(busiTypes.sale, IT_INVOICE.busiOrderId)?.id)
  const invoice = invoiceOf(payment)
  return {
    data: invoice && {
      ...invoice.form,
      status: invoice.status,
      invoiceName: invoice.form.customerName,
      idCard: invoice.form.idNo,
      actualTaxAmount: amountOf(invoice),
      invoiceTime: invoice.applyTime,
      actualInvoiceTime: invoice.invoiceTime,
      invoiceUrl: filesOf(payment),
    },
  }
})
