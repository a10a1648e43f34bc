/*
 * Registers the list of manager visits, the page of one day and the entry form, all under the same
 * title. Only the list is in the menu, for branch heads.
 */
import { branchHeads } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/managerVisit', {
  add: {
    title: '分总拜访',
    view: () => import('./add.vue'),
    query: query<{
      /**
       * Addresses carry text, so the right to edit travels as 'true', and each parameter may be
       * missing.
       */
      visitTime?: string
      id1?: string
      id2?: string
      pageType?: string
      canEditCustomerVisit?: string
    }>(),
  },
  list: {
    title: '分总拜访',
    view: () => import('./list.vue'),
    menu: { code: 'managerVisits', audience: branchHeads, icon: 'notebook-pen', tone: 'blue' },
  },
  oneDayVisit: {
    title: '分总拜访',
    view: () => import('./oneDayVisit.vue'),
    query: query<{ id1?: string; visitTime?: string; fillTime?: string; canEditCustomerVisit?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
