import { poolManagers } from '@/api/marketing/regionalLeadPool'
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/regionalLeadPool', {
  list: {
    title: '区域线索池',
    view: () => import('./list.vue'),
    menu: { code: 'regionalLeadPool', audience: poolManagers, icon: 'inbox', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
