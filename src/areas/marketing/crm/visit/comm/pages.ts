import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit/comm', {
  addVisit: { title: '添加拜访', query: query<{ visitType?: string }>() },
  cancelled: { title: '拜访（已取消）', query: query<{ id?: string }>() },
  details: { title: '拜访详情（未出发）', query: query<{ id?: string; isAdd?: boolean }>() },
  newDetail: { title: '拜访详情（未出发）', query: query<{ id: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
