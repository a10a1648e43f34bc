import { factory } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/service/zk-tour', {
  'invoice/create': { title: '新建开票订单', view: () => import('./invoice/create.vue') },
  'invoice/detail': {
    title: '发票详情',
    view: () => import('./invoice/detail.vue'),
    query: query<{ id: string }>(),
  },
  'invoice/list': {
    title: '工业旅游开票',
    view: () => import('./invoice/list.vue'),
    menu: { code: 'tourInvoice', audience: factory, icon: 'receipt-text', tone: 'teal' },
  },
  'invoice/order-detail': {
    title: '工业旅游开票订单',
    view: () => import('./invoice/order-detail.vue'),
    query: query<{ id: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
