/*
 * Registers the list of marketing promises, which the sales force finds in its menu, and the
 * details page, which needs a promise's id in its address.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/marketingPromise', {
  details: { title: '营销承诺详情', view: () => import('./details.vue'), query: query<{ id: string }>() },
  list: {
    title: '营销承诺',
    view: () => import('./list.vue'),
    menu: { code: 'marketingPromises', audience: salesForce, icon: 'gift', tone: 'red' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
