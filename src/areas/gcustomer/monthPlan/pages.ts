import { internationalForce } from '@/api/gcustomer/crm'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/gcustomer/monthPlan', {
  'add/index': {
    title: '添加目标客户',
    view: () => import('./add/index.vue'),
    query: query<{ visitMonth?: string }>(),
  },
  'add/relationship': {
    title: '添加客情维护客户',
    view: () => import('./add/relationship.vue'),
    query: query<{ visitMonth?: string }>(),
  },
  'audit/auditRecord': {
    title: '审批记录',
    view: () => import('./audit/auditRecord.vue'),
    query: query<{ auditId?: string; busiId?: string }>(),
  },
  'audit/updateRecord': {
    title: '变更记录',
    view: () => import('./audit/updateRecord.vue'),
    query: query<{ visitPlanId?: string; showHeader?: string }>(),
  },
  'detail/index': {
    title: '拜访计划',
    view: () => import('./detail/index.vue'),
    query: query<{ pageType?: string; visitMonth?: string; id?: string }>(),
  },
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
  'list/lastMonthVisitPlan': {
    title: '带入上月拜访计划',
    view: () => import('./list/lastMonthVisitPlan.vue'),
    query: query<{ visitMonth?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
