import { definePages, query } from '@/runtime/pages'

const pages = definePages('/servicePage/pages', {
  'order/detail': {
    title: '订单详情',
    view: () => import('./order/detail.vue'),
    query: query<{ id: string }>(),
  },
  'serviceStation/detail': {
    title: '服务站详情',
    view: () => import('./serviceStation/detail.vue'),
    query: query<{
      id?: string
      typeUrl?: string
      subFranchiseeId?: string
      stationType?: string
      franchiseeType?: string
    }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
