import { definePages } from '@/runtime/pages'

const pages = definePages('/svcdesk/authorization', {
  addAuthorization: { title: '新增授权' },
  index: { title: '我的授权' },
  selectAuthor: { title: '选择被授权人' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
