/*
 * Declares two lazily loaded pages and merges their addresses into the `Addresses` type of the
 * runtime.
 */
import { definePages } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/abortive', {
  'sell-abortive': { title: '暂败私海', view: () => import('./sell-abortive.vue') },
  'shoper-abortive': { title: '暂败私海', view: () => import('./shoper-abortive.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
