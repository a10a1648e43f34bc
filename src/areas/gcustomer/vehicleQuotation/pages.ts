import { internationalForce } from '@/api/gcustomer/crm'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/gcustomer/vehicleQuotation', {
  details: { title: '海外报价详情', view: () => import('./details.vue'), query: query<{ id: string }>() },
  list: { title: '海外报价查询记录', view: () => import('./list.vue') },
  search: {
    title: '海外报价查询',
    view: () => import('./search.vue'),
    menu: { code: 'exportPrices', audience: internationalForce, icon: 'ship', tone: 'teal' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
