import { definePages, query } from '@/runtime/pages'

const pages = definePages('/gcustomer/vehicleQuotation', {
  details: { title: '海外报价详情', query: query<{ id: string }>() },
  list: { title: '海外报价查询记录' },
  search: { title: '海外报价查询' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
