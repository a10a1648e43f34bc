import { homeStations } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/evaluateEncourage', {
  index: {
    title: '评价激励',
    view: () => import('./index.vue'),
    menu: { code: '4s:app:evaluateEncourage', audience: homeStations, icon: 'award', tone: 'amber' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
