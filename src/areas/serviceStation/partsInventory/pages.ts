/*
 * Declares the parts stock page and its menu entry for service staff, and adds its address to the
 * app's page types.
 */
import { serviceStaff } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/partsInventory', {
  index: {
    title: '配件库存',
    view: () => import('./index.vue'),
    menu: { code: 'partsInventory', audience: serviceStaff, icon: 'warehouse', tone: 'teal' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
