import { definePages, query } from '@/runtime/pages'

const pages = definePages('/futureMade/orderVisibility', {
  detail: { title: '订单详情', query: query<{ id: string }>() },
  index: { title: '订单可视化' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
