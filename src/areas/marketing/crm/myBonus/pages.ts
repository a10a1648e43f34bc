/*
 * Registers the bonus list, the details of one bonus and the cost pool. Only the list is in the
 * menu, and only the details take a parameter.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/myBonus', {
  detail: { title: '提奖详情', view: () => import('./detail.vue'), query: query<{ id: string }>() },
  index: {
    title: '我的提奖',
    view: () => import('./index.vue'),
    menu: { code: 'myBonus', audience: salesForce, icon: 'hand-coins', tone: 'amber' },
  },
  myCostPool: { title: '费用池详情', view: () => import('./myCostPool.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
