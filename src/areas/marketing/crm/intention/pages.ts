/*
 * Registers the intention list and its detail page under one path prefix. Each view is imported on
 * demand, and the declaration at the end merges the addresses into the runtime's type.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/intention', {
  detail: { title: '意向详情', view: () => import('./detail.vue'), query: query<{ id: string }>() },
  index: {
    title: '意向列表',
    view: () => import('./index.vue'),
    menu: { code: 'purchaseIntentions', audience: salesForce, icon: 'heart-handshake', tone: 'red' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
