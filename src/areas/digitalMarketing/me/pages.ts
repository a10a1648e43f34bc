/*
 * Declares the referral code and the login approval under one prefix and adds their addresses to
 * the shared type.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/me', {
  code: { title: '我的购车推荐二维码', view: () => import('./code.vue') },
  scan: { title: '授权登录', view: () => import('./scan.vue'), query: query<{ qrId: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
