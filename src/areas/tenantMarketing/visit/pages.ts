import { definePages, query } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/visit', {
  'addReplacementCard/index': { title: '补卡申请', query: query<{ visitId?: string }>() },
  'applicationRecord/index': { title: '申请记录' },
  'detail/add': { title: '添加拜访', query: query<{ visitType?: string }>() },
  'detail/addContact': {
    title: '添加联系人',
    query: query<{ customerId?: string; customerCate?: string; isOwner?: string }>(),
  },
  'detail/index': { title: '拜访详情', query: query<{ id: string }>() },
  'detail/returnRecord': { title: '结束回程', query: query<{ id?: string }>() },
  'detail/startReturning': { title: '回程中', query: query<{ id?: string }>() },
  endVisitSuccess: { title: '结束拜访成功', query: query<{ customerId?: string; customerCate?: string }>() },
  index: { title: '拜访列表', query: query<{ searchName?: string; search400?: string }>() },
  'replacementCardDetails/index': {
    title: '超时关闭补卡详情',
    query: query<{ auditFlowId?: string; visitId?: string }>(),
  },
  'replacementCardRecord/index': { title: '超时关闭补卡' },
  'selectLabel/index': { title: '选择条件', query: query<{ type?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
