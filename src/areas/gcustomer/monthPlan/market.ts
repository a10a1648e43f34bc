import { internationalBook, internationalDictionaries } from '@/api/gcustomer/crm'
import { internationalPlanApi } from '@/api/gcustomer/monthPlans'
import { withdraw } from '@/api/workflow/audit'
import type { PlanMarket } from '@/features/monthPlans/market'

export const internationalPlans: PlanMarket = {
  root: '/gcustomer/monthPlan',
  customerPage: '/gcustomer/client/customDetail',
  api: internationalPlanApi,
  book: internationalBook,
  dictionaries: internationalDictionaries,
  categories: '2,3,4',
  withdraw: (id, remark) => withdraw({ id, remark }),
  otherReasonPrompts: {
    1: '请输入移除目标客户原因',
    2: '请输入更换目标客户原因',
    3: '请输入修改目标客户原因',
  },
  goal: { unit: '万元', title: '销售目标' },
}
