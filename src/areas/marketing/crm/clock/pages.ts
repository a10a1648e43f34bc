/*
 * Registers the clock-in page with its menu entry, loads its view on demand, and adds the address
 * to the shared `Addresses` type.
 */
import { salesForce } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/clock', {
  index: {
    title: '打卡',
    view: () => import('./index.vue'),
    menu: { code: 'salesClockIn', audience: salesForce, icon: 'alarm-clock-check', tone: 'green' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
