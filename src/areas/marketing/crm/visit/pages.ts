import { salesForce } from '@/api/audience'
import { visitPages } from '@/features/visits/addresses'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit', {
  'addReplacementCard/index': {
    ...visitPages.replacementForm,
    view: () => import('./addReplacementCard/index.vue'),
  },
  'applicationRecord/index': { title: '申请记录', view: () => import('./applicationRecord/index.vue') },
  'detail/add': { ...visitPages.add, view: () => import('./detail/add.vue') },
  'detail/addContact': { ...visitPages.addContact, view: () => import('./detail/addContact.vue') },
  'detail/customerSoundProgress': {
    title: '客户声音',
    view: () => import('./detail/customerSoundProgress.vue'),
    query: query<{ id?: string }>(),
  },
  'detail/detail': {
    ...visitPages.run,
    title: '拜访详情（未出发）',
    view: () => import('./detail/detail.vue'),
  },
  'detail/index': {
    ...visitPages.run,
    title: '拜访详情（未出发）',
    view: () => import('./detail/index.vue'),
  },
  'detail/returnRecord': { ...visitPages.returnRecord, view: () => import('./detail/returnRecord.vue') },
  'detail/startReturning': {
    ...visitPages.startReturning,
    view: () => import('./detail/startReturning.vue'),
  },
  endVisitSuccess: { ...visitPages.ended, view: () => import('./endVisitSuccess.vue') },
  index: {
    ...visitPages.list,
    view: () => import('./index.vue'),
    menu: { code: 'salesVisits', audience: salesForce, icon: 'map-pin-check', tone: 'green' },
  },
  plan: {
    title: '月度目标',
    view: () => import('./plan.vue'),
    menu: { code: 'salesTargets', audience: salesForce, icon: 'target', tone: 'amber' },
  },
  'replacementCardDetails/index': {
    ...visitPages.replacementDetails,
    view: () => import('./replacementCardDetails/index.vue'),
  },
  'replacementCardRecord/index': {
    title: '超时关闭补卡',
    view: () => import('./replacementCardRecord/index.vue'),
  },
  'selectLabel/index': { ...visitPages.selectLabel, view: () => import('./selectLabel/index.vue') },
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
