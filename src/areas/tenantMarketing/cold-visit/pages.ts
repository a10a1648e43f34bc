import { definePages, query } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/cold-visit', {
  'cold-visit-add/index': {
    title: '陌拜',
    query: query<{ id?: string; customerType?: string; type?: string }>(),
  },
  'cold-visit-list/index': { title: '陌拜列表' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
