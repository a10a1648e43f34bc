import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/appeal', {
  details: { title: '申诉详情', query: query<{ id: string }>() },
  index: { title: '我的待办' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
