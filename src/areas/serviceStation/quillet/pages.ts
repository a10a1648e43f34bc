/*
 * Registers the knowledge base page with a menu entry for service staff, and makes its address
 * known to the Addresses type.
 */
import { serviceStaff } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/quillet', {
  index: {
    title: '知识库',
    view: () => import('./index.vue'),
    menu: { code: 'quillet', audience: serviceStaff, icon: 'book-open', tone: 'green' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
