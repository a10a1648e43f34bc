import { orderFollowers } from '@/api/futureMade/orderVisibility'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/futureMade/orderVisibility', {
  detail: { title: '订单详情', view: () => import('./detail.vue'), query: query<{ id: string }>() },
  index: {
    title: '订单可视化',
    view: () => import('./index.vue'),
    menu: { code: 'orderBoard', audience: orderFollowers, icon: 'route', tone: 'teal' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
