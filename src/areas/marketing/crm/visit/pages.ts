import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit', {
  'addReplacementCard/index': { title: '补卡申请', query: query<{ visitId?: string }>() },
  'applicationRecord/index': { title: '申请记录' },
  'detail/add': { title: '添加拜访', query: query<{ visitType?: string }>() },
  'detail/addContact': {
    title: '添加联系人',
    query: query<{ customerId?: string; customerCate?: string; isOwner?: string }>(),
  },
  'detail/customerSoundProgress': { title: '客户声音', query: query<{ id?: string }>() },
  'detail/detail': { title: '拜访详情（未出发）', query: query<{ id: string }>() },
  'detail/index': { title: '拜访详情（未出发）', query: query<{ id: string }>() },
  'detail/returnRecord': { title: '结束回程', query: query<{ id?: string }>() },
  'detail/startReturning': { title: '回程中', query: query<{ id?: string }>() },
  endVisitSuccess: {
    title: '结束拜访成功',
    view: () => import('./endVisitSuccess.vue'),
    query: query<{ customerId: string; customerCate?: string }>(),
  },
  index: { title: '拜访列表', query: query<{ searchName?: string; search400?: string }>() },
  plan: { title: '月度目标' },
  'replacementCardDetails/index': { title: '超时关闭补卡详情', query: query<{ visitId?: string }>() },
  'replacementCardRecord/index': { title: '超时关闭补卡' },
  'selectLabel/index': {
    title: '选择条件',
    view: () => import('./selectLabel/index.vue'),
    query: query<{ type: string }>(),
  },
  visitingDailyReports: { title: '个人日报' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
