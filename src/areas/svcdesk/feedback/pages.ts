import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/feedback', {
  details: { title: '反馈详情', query: query<{ id: string }>() },
  index: { title: '部门反馈列表' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
