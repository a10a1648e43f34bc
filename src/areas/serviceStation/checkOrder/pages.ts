import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

/** These pages show the same checks as `newCheckOrder`, for a station that does them without dispatching anybody. */
const pages = definePages('/serviceStation/checkOrder', {
  detail: {
    title: '点检单详情',
    view: () => import('./detail.vue'),
    query: query<{ taskCode?: string; ifEdit?: string }>(),
  },
  index: {
    title: '点检单',
    view: () => import('./index.vue'),
    menu: { code: '4s:app:qualityChecks', audience: homeStations, icon: 'clipboard-list', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
