/*
 * Registers the list and the detail page for writing off orders. The detail page takes the order
 * and its user from the query, and the list stands in the dealers' menu.
 */
import { dealers } from '@/api/marketing/scanVerification'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/marketingCompany/scanVerification', {
  detail: {
    title: '订单详情',
    view: () => import('./detail.vue'),
    query: query<{ id?: string; userId?: string; userToken?: string }>(),
  },
  index: {
    title: '商品核销',
    view: () => import('./index.vue'),
    menu: { code: 'oilWriteOff', audience: dealers, icon: 'ticket-check', tone: 'amber' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
