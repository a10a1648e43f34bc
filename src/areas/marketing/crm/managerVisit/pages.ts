import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/managerVisit', {
  add: {
    title: '分总拜访',
    query: query<{
      visitTime?: string
      id1?: string
      id2?: string
      pageType?: string
      canEditCustomerVisit?: string
    }>(),
  },
  list: { title: '分总拜访' },
  oneDayVisit: {
    title: '分总拜访',
    query: query<{ id1?: string; visitTime?: string; fillTime?: string; canEditCustomerVisit?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
