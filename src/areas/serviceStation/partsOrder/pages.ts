import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/partsOrder', {
  detail: { title: '订单详情', query: query<{ orderId?: string; busiType?: string; channel?: string }>() },
  index: { title: '配件订单' },
  serviceIndex: { title: '服务订单' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
