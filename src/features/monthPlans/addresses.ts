import { query } from '@/runtime/pages'

/** Titles and queries of the plan pages, the same in each market. */
export const planPages = {
  plan: { title: '拜访计划', query: query<{ pageType?: string; visitMonth?: string; id?: string }>() },
  lastMonth: { title: '带入上月拜访计划', query: query<{ visitMonth?: string }>() },
  target: { title: '添加目标客户', query: query<{ visitMonth?: string }>() },
  care: { title: '添加客情维护客户', query: query<{ visitMonth?: string }>() },
  auditRecord: { title: '审批记录', query: query<{ auditId?: string }>() },
  changes: { title: '变更记录', query: query<{ visitPlanId?: string; showHeader?: string }>() },
}
