import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/marketingPromise', {
  details: { title: '营销承诺详情', query: query<{ id: string }>() },
  list: { title: '营销承诺' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
