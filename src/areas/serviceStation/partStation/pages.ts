/*
 * Declares the part order pages, with lazily loaded views, and adds their addresses to the app's
 * page types. `createOrder` has no query, because its order is handed over through
 * `partOrderDetail` instead of the address.
 */
import { partsManagers } from '@/api/serviceStation/partStation'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/partStation', {
  createOrder: {
    title: '新建发货单',
    view: () => import('./createOrder.vue'),
  },
  detail: {
    title: '配件订单详情',
    view: () => import('./detail.vue'),
    query: query<{ title?: string; showBtn?: string; id?: string }>(),
  },
  index: {
    title: '配件订单',
    view: () => import('./index.vue'),
    query: query<{ orderNo?: string }>(),
    menu: { code: 'partStation', audience: partsManagers, icon: 'scan-barcode', tone: 'blue' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
