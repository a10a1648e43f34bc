import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit/keyCustomers', {
  companyCustomers: { title: '重点客户' },
  customersList: { title: '设定重点客户', query: query<{ type?: string; buyMonth?: string }>() },
  provinceCustomers: { title: '关键客户' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
