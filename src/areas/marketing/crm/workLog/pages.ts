import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/workLog', {
  addWorkLog: { title: '新增工作日志' },
  details: { title: '编辑工作日志', query: query<{ id: string }>() },
  index: { title: '工作日志' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
