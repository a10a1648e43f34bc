import { leasingStaff } from '@/api/tenantMarketing/crm'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/cold-visit', {
  'cold-visit-add/index': {
    title: '添加陌拜',
    view: () => import('./cold-visit-add/index.vue'),
    query: query<{ id?: string; customerType?: string; type?: string }>(),
  },
  'cold-visit-list/index': {
    title: '陌拜列表',
    view: () => import('./cold-visit-list/index.vue'),
    menu: { code: 'tenantColdVisits', audience: leasingStaff, icon: 'door-open', tone: 'red' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
