/*
 * Declares the referral form in two variants and the page shown after success, all with
 * `whiteAuto`, and adds their addresses to the shared type.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/recommend', {
  eleIndex: { title: '购车推荐', view: () => import('./eleIndex.vue'), whiteAuto: true },
  index: {
    title: '购车推荐',
    view: () => import('./index.vue'),
    whiteAuto: true,
    query: query<{ recommenderId?: string }>(),
  },
  success: { title: 'Korvel卡车购车推荐', view: () => import('./success.vue'), whiteAuto: true },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
