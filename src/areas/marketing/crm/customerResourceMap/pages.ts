/*
 * Registers the customer map as a page with a menu entry for the sales force, and adds its address
 * to the typed addresses.
 */
import { salesForce } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/customerResourceMap', {
  index: {
    title: '客户资源地图',
    view: () => import('./index.vue'),
    menu: { code: 'customerResourceMap', audience: salesForce, icon: 'map', tone: 'blue' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
