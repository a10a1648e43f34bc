/*
 * Registers the list of orders for help, which the sales force finds in its menu, and the details
 * page, which needs an order's id in its address.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/orderAssistance', {
  detail: { title: '拜访详情', view: () => import('./detail.vue'), query: query<{ id: string }>() },
  index: {
    title: 'B岗协助工单',
    view: () => import('./index.vue'),
    menu: { code: 'salesOrderAssistance', audience: salesForce, icon: 'handshake', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
