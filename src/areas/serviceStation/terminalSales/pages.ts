import { homeStations, serviceStaff } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/terminalSales', {
  comfimPayWay: {
    title: '确认支付',
    view: () => import('./comfimPayWay.vue'),
    query: query<{ orderId?: string; busiType?: string; channel?: string }>(),
  },
  create: {
    title: '终端销售订单',
    view: () => import('./create.vue'),
    query: query<{ id?: string; isDisable?: string; intentionOrderId?: string; channel?: string }>(),
  },
  detail: {
    title: '终端销售订单详情',
    view: () => import('./detail.vue'),
    query: query<{ id?: string; channel?: string }>(),
  },
  index: {
    title: '终端销售',
    view: () => import('./index.vue'),
    menu: { code: 'terminalSales', audience: serviceStaff, icon: 'shopping-bag', tone: 'amber' },
  },
  pay: {
    title: '扫码支付',
    view: () => import('./pay.vue'),
    query: query<{ id?: string; busiType?: string; channel?: string; optionStr?: string }>(),
  },
  'receiptVoucher/batchCreate': {
    title: '批量收款凭证',
    view: () => import('./receiptVoucher/batchCreate.vue'),
    query: query<{ statementCode?: string }>(),
  },
  'receiptVoucher/create': {
    title: '收款凭证',
    view: () => import('./receiptVoucher/create.vue'),
    query: query<{ orderId?: string; busiType?: string; routerChannel?: string }>(),
  },
  'receiptVoucher/orderSelector': {
    title: '选择订单',
    view: () => import('./receiptVoucher/orderSelector.vue'),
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
    view: () => import('./receiptVoucher/paymentRecordDetail.vue'),
    query: query<{ statementCode?: string }>(),
  },
  'receiptVoucher/paymentRecordList': {
    title: '选择线下付款列表',
    view: () => import('./receiptVoucher/paymentRecordList.vue'),
    menu: { code: 'bankFlows', name: '银行流水', audience: homeStations, icon: 'landmark', tone: 'blue' },
    query: query<{ paymentOrderId?: string; opBankAccountName?: string; fromBatch?: string }>(),
  },
  return: { title: '退货', view: () => import('./return.vue'), query: query<{ id?: string }>() },
  'returnOrder/create': {
    title: '新建终端销售退货单',
    view: () => import('./returnOrder/create.vue'),
    query: query<{ busiPurchaseOrderId?: string; busiReturnId?: string }>(),
  },
  share: {
    title: '分享',
    view: () => import('./share.vue'),
    query: query<{ orderId?: string; busiType?: string }>(),
  },
  showInvoice: {
    title: '发票',
    view: () => import('./showInvoice.vue'),
    query: query<{ id?: string; channel?: string }>(),
  },
  sureBuy: {
    title: '确认购买',
    view: () => import('./sureBuy.vue'),
    query: query<{ id?: string; channel?: string }>(),
  },
  upload: { title: '新建终端销售退货', view: () => import('./upload.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
