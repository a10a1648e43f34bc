import dayjs from 'dayjs'
import { factory } from '@/api/audience'
import * as api from '@/api/service/invoice'
import { invoiceStatuses, invoiceStatusNames, type InvoiceStatus } from '@/api/serviceStation/invoice'
import { orgs } from '@server/core/cast'
import { now, nowText, timeText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { demoPhoto, requireFile } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { steps, visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { slowWork } from '@server/core/slowWork'
import { companies } from '@server/marketing/companies'

const { toInvoice, invoiced, cancelled } = api.tourStatuses
const { issuing, failed, issued } = invoiceStatuses
/** The status of an invoice that was applied for. */
type RequestedStatus = Exclude<InvoiceStatus, typeof invoiceStatuses.none>

interface Order extends api.TourOrderForm, Pick<api.TourOrder, 'orderNo' | 'status' | 'createTime'> {
  orgId: number
  invoice?: { status: RequestedStatus; applyTime: string; invoiceTime?: string }
  cancelReason?: string
}

const examples: [name: string, yuan: number, status: Order['status'], invoice?: RequestedStatus][] = [
  ['冯建军', 1200, cancelled],
  ['沈丽娟', 3600, invoiced, failed],
  ['何志远', 4800, invoiced, issued],
  ['唐晓峰', 960, toInvoice],
  ['顾文静', 2400, toInvoice],
]

export const orders = collection<Order>('tourOrders', () =>
  examples.map(([customerName, payAmount, status, invoiceStatus], index) => {
    const createTime = timeText(dayjs(now()).subtract((examples.length - index) * 3, 'day'))
    const { name, creditNo = '' } = companies[index]
    return {
      id: index + 1,
      orgId: orgs.factory.id,
      orderNo: orderNumber('LY', createTime),
      status,
      createTime,
      customerName,
      customerPhone: `1370571020${index}`,
      payDate: createTime.slice(0, 10),
      payAmount,
      payType: api.tourPayTypes[index % 2 ? 'transfer' : 'byCode'],
      payAccountName: name,
      payAccount: `622202020000880${index}`,
      payVoucherList: [demoPhoto('支付凭证')],
      invoiceDetail: {
        typeName: api.tourInvoiceTypes[index % 2],
        invoiceContent: '参观服务费',
        orgType: 'ENTERPRISE',
        invoiceName: name,
        taxNo: creditNo,
        address: '岚川市港城大道 120 号',
        phone: '0571-88005678',
        bank: '岚川银行港城支行',
        bankAccount: `622202020000880${index}`,
        idCard: '',
        email: 'finance@visitor.example.cn',
      },
      invoice: invoiceStatus && {
        status: invoiceStatus,
        applyTime: createTime,
        invoiceTime: invoiceStatus === issued ? createTime : undefined,
      },
    }
  }),
)

const ours = visible(orders, '开票订单', (order, { org }) => order.orgId === org.id)
const step = steps(orders, 'status', {
  apply: [[toInvoice], invoiced, '该订单已开票或已取消'],
  cancel: [[toInvoice], cancelled, '该订单已开票或已取消'],
})

const startIssuing = slowWork<{ id: number }>('tourInvoice', 10, ({ id }) =>
  orders.update(id, { invoice: { ...orders.get(id)!.invoice!, status: issued, invoiceTime: nowText() } }),
)

const answerOf = ({ orgId: _org, invoice, ...order }: Stored<Order>): api.TourOrder => ({
  ...order,
  statusName: invoice ? invoiceStatusNames.text(invoice.status) : api.tourStatusNames.text(order.status),
  invoiceDetail: {
    ...order.invoiceDetail,
    applyTime: invoice?.applyTime,
    invoiceTime: invoice?.invoiceTime,
  },
})

serve(api.tourInvoiceList, factory, ({ status = '', customerName, ...page }, call) => {
  const found = ours(call).all(
    one => (status === '' || one.status === status) && finds(customerName, one.customerName),
  )
  return pageOf(found.toReversed(), page, answerOf)
})
serve(api.tourInvoiceOrderDetail, factory, ({ id }, call) => answerOf(ours(call).need(id)))

serve(api.tourInvoiceDetail, factory, ({ id }, call) => {
  const { invoice, invoiceDetail, payAmount } = ours(call).need(id)
  refuseUnless(invoice, '发票不存在')
  return {
    ...invoiceDetail,
    ...invoice,
    statusName: invoiceStatusNames.text(invoice.status),
    applyAmount: payAmount,
    invoiceTypeName: invoiceDetail.typeName,
    pdfUrl: invoice.invoiceTime && demoPhoto(`电子发票 ￥${payAmount}`),
  }
})

serve(api.tourInvoiceApply, factory, ({ id }, call) => {
  step.apply(ours(call).need(id), { invoice: { status: issuing, applyTime: nowText() } })
  startIssuing({ id })
})

serve(api.tourInvoiceCancel, factory, ({ id, cancelReason }, call) => {
  refuseUnless(cancelReason.trim(), '请填写取消原因！')
  step.cancel(ours(call).need(id), { cancelReason })
})

serve(api.tourInvoiceAdd, factory, (form, { org }) => {
  refuseWrong(api.tourOrderChecks(form))
  form.payVoucherList.forEach(requireFile)
  orders.insert({
    ...form,
    payAmount: Number(form.payAmount),
    orgId: org.id,
    orderNo: orderNumber('LY'),
    status: toInvoice,
    createTime: nowText(),
  })
})
