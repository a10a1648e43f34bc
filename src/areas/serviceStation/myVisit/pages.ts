import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/myVisit', {
  detail: { title: '拜访详情', view: () => import('./detail.vue'), query: query<{ id: string }>() },
  index: {
    title: '我的拜访',
    view: () => import('./index.vue'),
    menu: { code: 'stationMyVisit', audience: homeStations, icon: 'map-pin-check', tone: 'green' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
