/*
 * Defines the three lost order pages under a common path, each with a view that is imported only
 * when needed. Only the index has a menu entry, and the other two are told by their query what to
 * show.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit/lostOrders', {
  association: {
    title: '请选择需要关联的丢单报备',
    view: () => import('./association.vue'),
    query: query<{
      id?: string
      relatedCompany?: string
      beidouId?: string
      enterDate?: string
      quantity?: string
    }>(),
  },
  detail: {
    title: '丢单信息填报',
    view: () => import('./detail.vue'),
    query: query<{
      /**
       * Query values are text, so a numeric id has to be turned into a string first.
       */
      type?: string
      id?: string
      customerId?: string
      customerName?: string
      fromPage?: string
      showEdit?: string
      visitMonth?: string
    }>(),
  },
  index: {
    title: '丢单报备',
    view: () => import('./index.vue'),
    query: query<{ beidouMonth?: string }>(),
    menu: { code: 'salesLostOrders', audience: salesForce, icon: 'trending-down', tone: 'red' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
