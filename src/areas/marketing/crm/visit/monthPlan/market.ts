import { salesBook, salesDictionaries } from '@/api/marketing/crm'
import { salesPlanApi } from '@/api/marketing/monthPlans'
import type { PlanMarket } from '@/features/monthPlans/market'

export const salesPlans: PlanMarket = {
  root: '/marketing/crm/visit/monthPlan',
  customerPage: '/marketing/crm/client/customDetail',
  api: salesPlanApi,
  book: salesBook,
  dictionaries: salesDictionaries,
  goal: { unit: '台', title: '目标台数' },
}
