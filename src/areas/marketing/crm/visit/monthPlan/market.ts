import { salesBook, salesDictionaries } from '@/api/marketing/crm'
import { salesPlanApi } from '@/api/marketing/monthPlans'
import { initiatorWithdraw } from '@/api/workflow/audit'
import type { PlanMarket } from '@/features/monthPlans/market'

export const salesPlans: PlanMarket = {
  root: '/marketing/crm/visit/monthPlan',
  customerPage: '/marketing/crm/client/customDetail',
  api: salesPlanApi,
  book: salesBook,
  dictionaries: salesDictionaries,
  withdraw: (auditId, remark) => initiatorWithdraw({ auditId, remark }),
  goal: { unit: '台', title: '目标台数' },
}
