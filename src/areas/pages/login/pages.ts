/*
 * Registers the sign-in pages under /pages/login and merges their addresses, with the typed
 * queries, into the Addresses interface of the runtime. Each view is imported by a function, so
 * its code loads when that function is called.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/pages/login', {
  feishu: {
    title: '登录',
    view: () => import('./feishu.vue'),
    query: query<{
      appCode?: string
      app_code?: string
      code?: string
      state?: string
      defaultCategoryId?: string
    }>(),
    whiteAuto: true,
  },
  index: { title: '登录', view: () => import('./index.vue'), whiteAuto: true },
  login: {
    title: '登录',
    view: () => import('./login.vue'),
    query: query<{ loginType?: string; isLogin?: string; openid?: string }>(),
    whiteAuto: true,
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
