/*
 * Registers the offline detection page with its menu entry for the signedIn audience, and merges
 * its address into the Addresses interface.
 */
import { signedIn } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/pages/offlineDetection', {
  offlineDetection: {
    title: '离线检测',
    view: () => import('./offlineDetection.vue'),
    menu: { code: 'offlineDetection', audience: signedIn, icon: 'radar', tone: 'teal' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
