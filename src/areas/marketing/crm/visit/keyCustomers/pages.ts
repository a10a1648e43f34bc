/*
 * Defines the three key customer pages under a common path, each with a view that is imported only
 * when needed. Two have menu entries for different audiences, while `customersList` has none and
 * takes a type and a month from its address.
 */
import { branchHeads, provinceManagers } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit/keyCustomers', {
  companyCustomers: {
    title: '关键客户',
    view: () => import('./companyCustomers.vue'),
    menu: { code: 'companyKeyCustomers', audience: branchHeads, icon: 'gem', tone: 'amber' },
  },
  customersList: {
    title: '设定重点客户',
    view: () => import('./customersList.vue'),
    query: query<{ type?: string; buyMonth?: string }>(),
  },
  provinceCustomers: {
    title: '重点客户',
    view: () => import('./provinceCustomers.vue'),
    menu: { code: 'provinceKeyCustomers', audience: provinceManagers, icon: 'star', tone: 'amber' },
  },
})
export default pages

/**
 * Merges these addresses into the interface of the page runtime.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
