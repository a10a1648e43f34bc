import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/myCustomer', {
  create: { title: '新增客户', view: () => import('./create.vue') },
  detail: { title: '我的客户详情', view: () => import('./detail.vue'), query: query<{ id: string }>() },
  index: {
    title: '我的客户',
    view: () => import('./index.vue'),
    menu: { code: 'stationMyCustomer', audience: homeStations, icon: 'contact', tone: 'green' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
