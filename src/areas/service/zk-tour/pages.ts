import { definePages, query } from '@/runtime/pages'

const pages = definePages('/service/zk-tour', {
  'invoice/create': { title: '新建开票订单' },
  'invoice/detail': { title: '发票详情', query: query<{ id: string }>() },
  'invoice/list': { title: '工业旅游开票' },
  'invoice/order-detail': { title: '工业旅游开票订单', query: query<{ id: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
