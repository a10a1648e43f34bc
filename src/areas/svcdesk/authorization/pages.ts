import { definePages } from '@/runtime/pages'

const pages = definePages('/svcdesk/authorization', {
  addAuthorization: { title: '新增授权', view: () => import('./addAuthorization.vue') },
  index: { title: '我的授权', view: () => import('./index.vue') },
  selectAuthor: { title: '选择被授权人', view: () => import('./selectAuthor.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
