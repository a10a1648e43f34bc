import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/activeOrder', {
  bindVin: { title: '绑定车架号', view: () => import('./bindVin.vue'), query: query<{ id?: string }>() },
  confirmPay: {
    title: '确认支付',
    view: () => import('./confirmPay.vue'),
    query: query<{ orderId?: string }>(),
  },
  create: { title: '活动订单', view: () => import('./create.vue'), query: query<{ id?: string }>() },
  detail: { title: '详情', view: () => import('./detail.vue'), query: query<{ id: string }>() },
  index: {
    title: '活动订单',
    view: () => import('./index.vue'),
    menu: { code: 'activeOrder', audience: homeStations, icon: 'ticket', tone: 'red' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
