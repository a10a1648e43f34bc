/*
 * Registers the statistics page and its detail page, each with the query that its address can
 * carry. Only the statistics have a menu entry; the detail page takes its filters, codes and names
 * alike, from the address, and all are optional.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/dbStatistics', {
  detail: {
    title: '数据明细',
    view: () => import('./detail.vue'),
    query: query<{
      fuelType?: string
      cityCode?: string
      companyId?: string
      deptId?: string
      companyName?: string
      deptName?: string
      cityName?: string
    }>(),
  },
  index: {
    title: '北斗数据',
    view: () => import('./index.vue'),
    menu: { code: 'dbStatistics', audience: salesForce, icon: 'satellite-dish', tone: 'teal' },
    query: query<{ from?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
