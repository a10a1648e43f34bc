import { internationalForce } from '@/api/gcustomer/crm'
import { planPages } from '@/features/monthPlans/addresses'
import { definePages } from '@/runtime/pages'

const pages = definePages('/gcustomer/monthPlan', {
  'add/index': { ...planPages.target, view: () => import('./add/index.vue') },
  'add/relationship': { ...planPages.care, view: () => import('./add/relationship.vue') },
  'audit/auditRecord': { ...planPages.auditRecord, view: () => import('./audit/auditRecord.vue') },
  'audit/updateRecord': { ...planPages.changes, view: () => import('./audit/updateRecord.vue') },
  'detail/index': { ...planPages.plan, view: () => import('./detail/index.vue') },
  'list/index': {
    title: '拜访计划',
    view: () => import('./list/index.vue'),
    menu: {
      code: 'internationalMonthPlans',
      audience: internationalForce,
      icon: 'calendar-range',
      tone: 'violet',
    },
  },
  'list/lastMonthVisitPlan': { ...planPages.lastMonth, view: () => import('./list/lastMonthVisitPlan.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
