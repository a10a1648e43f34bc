import { query } from '@/runtime/pages'

/** Titles and queries of the visit pages, the same in each market. */
export const visitPages = {
  list: { title: '拜访列表', query: query<{ searchName?: string; search400?: string }>() },
  /** `start` is the date that the picker shows first. */
  add: { title: '添加拜访', query: query<{ visitType?: string; start?: string }>() },
  addContact: {
    title: '添加联系人',
    /** `isOwner` is "-1" for a colleague's customer. */
    query: query<{ customerId?: string; customerCate?: string; isOwner?: string }>(),
  },
  run: { title: '拜访详情', query: query<{ id: string }>() },
  ended: { title: '结束拜访成功', query: query<{ customerId?: string; customerCate?: string }>() },
  startReturning: { title: '回程中', query: query<{ id?: string }>() },
  returnRecord: { title: '结束回程', query: query<{ id?: string }>() },
  selectLabel: { title: '选择条件', query: query<{ type?: string }>() },

  replacementForm: {
    title: '补卡申请',
    /** `isCandidate`: opened from the list of timed-out visits, which closes with this page after a submission. */
    query: query<{ visitId?: string; isCandidate?: string }>(),
  },
  replacementDetails: {
    title: '超时关闭补卡详情',
    query: query<{ visitId?: string; auditFlowId?: string }>(),
  },
  todoDetails: { title: '拜访待办详情', query: query<{ id?: string; customerId?: string }>() },
  todoVisits: { title: '拜访列表', query: query<{ customerName?: string }>() },

  // Pages of flat visits, the oldest kind
  cancelled: { title: '拜访（已取消）', query: query<{ id?: string }>() },
  flat: { title: '拜访详情', query: query<{ id?: string; isAdd?: boolean }>() },
}
