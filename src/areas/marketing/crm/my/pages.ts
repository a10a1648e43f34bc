/*
 * Registers a single page with an empty title and no menu entry.
 */
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/my', {
  index: { title: '', view: () => import('./index.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
