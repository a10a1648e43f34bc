import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/partStation', {
  createOrder: { title: '新建发货单' },
  detail: { title: '配件订单详情', query: query<{ title?: string; showBtn?: string; id?: string }>() },
  index: { title: '配件订单' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
