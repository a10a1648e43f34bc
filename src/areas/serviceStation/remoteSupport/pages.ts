import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/remoteSupport', {
  associationOrder: { title: '关联工单' },
  collaborationRecord: { title: '协作记录' },
  deptTreeList: { title: '专家部门' },
  expertDetail: { title: '专家详情', query: query<{ id: string }>() },
  expertList: { title: '专家列表', query: query<{ falg?: string }>() },
  index: { title: '远程支持' },
  organizationExpertList: { title: '专家列表' },
  rateExperts: { title: '评价专家', query: query<{ assistRecordNumber?: string }>() },
  recordDetail: { title: '协作详情', query: query<{ id?: string; extCode3?: string }>() },
  test: { title: '通话诊断' },
  workStatistics: { title: '工作统计' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
