import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/marketingCompany/scanVerification', {
  detail: { title: '订单详情', query: query<{ id?: string; userId?: string; userToken?: string }>() },
  index: { title: '商品核销' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
