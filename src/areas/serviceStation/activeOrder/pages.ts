import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/activeOrder', {
  bindVin: { title: '绑定车架号', query: query<{ id?: string }>() },
  confirmPay: { title: '确认支付', query: query<{ orderId?: string }>() },
  create: { title: '活动订单', query: query<{ id?: string }>() },
  detail: { title: '详情', query: query<{ id: string }>() },
  index: { title: '活动订单' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
