/*
 * Declares the one page of this area, with a menu entry for consultants, and adds its address to
 * the shared type.
 */
import { consultants } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/my_400', {
  index: {
    title: '我的400',
    view: () => import('./index.vue'),
    menu: { code: 'jf:crm:app:hotline', audience: consultants, icon: 'headset', tone: 'red' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
