import { homeStations } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/miniInfo', {
  miniInfo: {
    title: '推荐好友购车轻松赚钱佣金',
    view: () => import('./miniInfo.vue'),
    menu: { code: 'miniInfo', audience: homeStations, icon: 'gift', tone: 'red', name: '推荐购车' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
