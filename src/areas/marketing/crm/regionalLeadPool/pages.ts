import { poolManagers } from '@/api/marketing/regionalLeadPool'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/regionalLeadPool', {
  list: {
    title: '区域线索池',
    view: () => import('./list.vue'),
    query: query<{ nameOrPhone?: string }>(),
    menu: { code: 'regionalLeadPool', audience: poolManagers, icon: 'inbox', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
