import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit', {
  'addReplacementCard/index': {
    title: '补卡申请',
    view: () => import('./addReplacementCard/index.vue'),
    query: query<{ visitId?: string }>(),
  },
  'applicationRecord/index': { title: '申请记录', view: () => import('./applicationRecord/index.vue') },
  'detail/add': {
    title: '添加拜访',
    view: () => import('./detail/add.vue'),
    query: query<{ visitType?: string }>(),
  },
  'detail/addContact': {
    title: '添加联系人',
    view: () => import('./detail/addContact.vue'),
    query: query<{ customerId?: string; customerCate?: string; isOwner?: string }>(),
  },
  'detail/customerSoundProgress': {
    title: '客户声音',
    view: () => import('./detail/customerSoundProgress.vue'),
    query: query<{ id?: string }>(),
  },
  'detail/detail': {
    title: '拜访详情（未出发）',
    view: () => import('./detail/detail.vue'),
    query: query<{ id: string }>(),
  },
  'detail/index': {
    title: '拜访详情（未出发）',
    view: () => import('./detail/index.vue'),
    query: query<{ id: string }>(),
  },
  'detail/returnRecord': {
    title: '结束回程',
    view: () => import('./detail/returnRecord.vue'),
    query: query<{ id?: string }>(),
  },
  'detail/startReturning': {
    title: '回程中',
    view: () => import('./detail/startReturning.vue'),
    query: query<{ id?: string }>(),
  },
  endVisitSuccess: {
    title: '结束拜访成功',
    view: () => import('./endVisitSuccess.vue'),
    query: query<{ customerId: string; customerCate?: string }>(),
  },
  index: {
    title: '拜访列表',
    view: () => import('./index.vue'),
    menu: { code: 'salesVisits', audience: salesForce, icon: 'map-pin-check', tone: 'green' },
    query: query<{ searchName?: string; search400?: string }>(),
  },
  plan: {
    title: '月度目标',
    view: () => import('./plan.vue'),
    menu: { code: 'salesTargets', audience: salesForce, icon: 'target', tone: 'amber' },
  },
  'replacementCardDetails/index': {
    title: '超时关闭补卡详情',
    view: () => import('./replacementCardDetails/index.vue'),
    query: query<{ visitId?: string; auditFlowId?: string }>(),
  },
  'replacementCardRecord/index': {
    title: '超时关闭补卡',
    view: () => import('./replacementCardRecord/index.vue'),
  },
  'selectLabel/index': {
    title: '选择条件',
    view: () => import('./selectLabel/index.vue'),
    query: query<{ type: string }>(),
  },
  visitingDailyReports: {
    title: '个人日报',
    view: () => import('./visitingDailyReports.vue'),
    menu: { code: 'visitDailyReport', audience: salesForce, icon: 'notebook-pen', tone: 'teal' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
