import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/terminalSales', {
  comfimPayWay: {
    title: '确认支付',
    query: query<{ orderId?: string; busiType?: string; channel?: string }>(),
  },
  create: {
    title: '终端销售订单',
    query: query<{ id?: string; isDisable?: string; intentionOrderId?: string; channel?: string }>(),
  },
  detail: { title: '终端销售订单详情', query: query<{ id?: string; channel?: string }>() },
  index: { title: '终端销售' },
  pay: {
    title: '扫码支付',
    query: query<{ id?: string; busiType?: string; channel?: string; optionStr?: string }>(),
  },
  'receiptVoucher/batchCreate': { title: '批量收款凭证', query: query<{ statementCode?: string }>() },
  'receiptVoucher/create': {
    title: '收款凭证',
    query: query<{ orderId?: string; busiType?: string; routerChannel?: string }>(),
  },
  'receiptVoucher/orderSelector': {
    title: '选择订单',
    query: query<{
      statementCode?: string
      opBankAccountName?: string
      availableAmount?: string
      selectedOrderIds?: string
      defaultSearchKeyword?: string
    }>(),
  },
  'receiptVoucher/paymentRecordDetail': {
    title: '线下付款解款明细',
    query: query<{ statementCode?: string }>(),
  },
  'receiptVoucher/paymentRecordList': {
    title: '选择线下付款列表',
    query: query<{ paymentOrderId?: string; opBankAccountName?: string; fromBatch?: string }>(),
  },
  return: { title: '退货', query: query<{ id?: string }>() },
  'returnOrder/create': {
    title: '新建终端销售退货单',
    query: query<{ busiPurchaseOrderId?: string; busiReturnId?: string }>(),
  },
  share: { title: '分享', query: query<{ orderId?: string; busiType?: string }>() },
  showInvoice: { title: '发票', query: query<{ id?: string; channel?: string }>() },
  sureBuy: { title: '确认购买', query: query<{ id?: string; channel?: string }>() },
  upload: { title: '新建终端销售退货' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
