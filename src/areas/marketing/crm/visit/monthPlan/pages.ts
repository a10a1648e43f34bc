import { salesForce } from '@/api/audience'
import { planPages } from '@/features/monthPlans/addresses'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit/monthPlan', {
  'add/index': { ...planPages.target, view: () => import('./add/index.vue') },
  'add/relationship': { ...planPages.care, view: () => import('./add/relationship.vue') },
  'audit/auditRecord': { ...planPages.auditRecord, view: () => import('./audit/auditRecord.vue') },
  'audit/updateRecord': { ...planPages.changes, view: () => import('./audit/updateRecord.vue') },
  'detail/index': { ...planPages.plan, view: () => import('./detail/index.vue') },
  'list/index': {
    title: '拜访计划',
    view: () => import('./list/index.vue'),
    menu: { code: 'salesMonthPlans', audience: salesForce, icon: 'calendar-range', tone: 'blue' },
  },
  'list/lastMonthVisitPlan': { ...planPages.lastMonth, view: () => import('./list/lastMonthVisitPlan.vue') },
  'sync/index': {
    title: '同步订单调度表客户',
    view: () => import('./sync/index.vue'),
    query: query<{ visitMonth?: string }>(),
  },
  'sync/perfect/index': {
    title: '完善客户信息',
    view: () => import('./sync/perfect/index.vue'),
    query: query<{ visitMonth?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
