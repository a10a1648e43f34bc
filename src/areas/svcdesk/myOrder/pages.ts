import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/myOrder', {
  assist: { title: '我的协助工单' },
  details: { title: '工单详情', query: query<{ id?: string; from?: string }>() },
  index: { title: '我的工单' },
  solution: { title: '方案说明' },
  tag: { title: '选择标签' },
  transfer: { title: '转办', query: query<{ id?: string; terminalId?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
