import { definePages } from '@/runtime/pages'

const pages = definePages('/svcdesk/problem', {
  index: { title: '问题报表' },
  personal: { title: '问题工单' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
