/*
 * Registers the detail page and the two order lists for parts and services, and merges their
 * addresses into the Addresses type. Only the lists have menu entries, both for home stations; the
 * detail page takes a query whose fields are all optional.
 */
import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/partsOrder', {
  detail: {
    title: '订单详情',
    view: () => import('./detail.vue'),
    query: query<{ orderId?: string; busiType?: string; channel?: string }>(),
  },
  index: {
    title: '配件订单',
    view: () => import('./index.vue'),
    menu: {
      code: 'partsOrder',
      name: '配件付款单',
      audience: homeStations,
      icon: 'credit-card',
      tone: 'violet',
    },
  },
  serviceIndex: {
    title: '服务订单',
    view: () => import('./serviceIndex.vue'),
    menu: {
      code: 'partsServiceOrder',
      name: '服务付款单',
      audience: homeStations,
      icon: 'receipt',
      tone: 'violet',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
