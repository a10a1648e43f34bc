import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/xiansuo', {
  add: { title: '新增线索' },
  close: { title: '关闭线索', query: query<{ clueNum?: string }>() },
  createVisit: {
    title: '创建线索拜访',
    query: query<{ clueNum?: string; clueName?: string; cluePhone?: string }>(),
  },
  details: { title: '线索详情', query: query<{ clueNum?: string; readonly?: string }>() },
  list: { title: '线索列表' },
  myList: { title: '我的线索' },
  selectList: { title: '选择线索' },
  transfer: {
    title: '转移线索',
    query: query<{ clueNum?: string; transferType?: string; deptId?: string }>(),
  },
  visitDetails: { title: '线索拜访详情', query: query<{ visitId?: string; backPageNumber?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
