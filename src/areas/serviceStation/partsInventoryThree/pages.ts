/*
 * Registers the stock page for third-party parts with a menu entry for service staff, and adds its
 * address to the Addresses type.
 */
import { serviceStaff } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/partsInventoryThree', {
  index: {
    title: '第三方配件库存',
    view: () => import('./index.vue'),
    menu: { code: 'partsInventoryThree', audience: serviceStaff, icon: 'package-search', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
