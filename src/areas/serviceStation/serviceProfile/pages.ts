/*
 * Registers the profile page, which has a menu entry, and its table of details under one prefix.
 * Views load on demand, and the table's query values are optional strings.
 */
import { serviceStaff } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/serviceProfile', {
  index: {
    title: '我的画像',
    view: () => import('./index.vue'),
    menu: { code: 'serviceProfile', audience: serviceStaff, icon: 'chart-pie', tone: 'violet' },
  },
  table: {
    title: '指标明细',
    view: () => import('./table.vue'),
    query: query<{ type?: string; month?: string; isShop?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
