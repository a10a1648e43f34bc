import { definePages, query } from '@/runtime/pages'

const pages = definePages('/static/html', {
  resourceMap: {
    title: '服务出发/到达地图',
    view: () => import('./resourceMap.vue'),
    /** Longitude and latitude of the destination, then of the start, joined by commas. */
    query: query<{ query?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
