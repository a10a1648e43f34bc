/*
 * Registers the page for scanning key parts with its menu entry for the delivery staff, and adds
 * its address to the shared type.
 */
import { deliveryStaff } from '@/api/marketing/deliveryOperation'
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/marketingCompany/scanKeyParts', {
  index: {
    title: '关重件扫码',
    view: () => import('./index.vue'),
    menu: { code: 'keyPartScan', audience: deliveryStaff, icon: 'scan-barcode', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
