/*
 * Registers the daily visit report as a single page in the sales force's menu. The date in its
 * address may be left out.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/performance', {
  index: {
    title: '营销公司拜访日报',
    view: () => import('./index.vue'),
    menu: { code: 'performance', audience: salesForce, icon: 'trophy', tone: 'red' },
    query: query<{ dateStr?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
