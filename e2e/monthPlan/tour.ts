import { salesPlanApi } from '@/api/marketing/monthPlans'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const approved = async (ask: Ask) => {
  const { list } = await ask(salesPlanApi.monthVisitList, { year: 2026, pageNum: 1, pageSize: 2 })
  return ask(salesPlanApi.visitPlanDetail, { id: list[1].id })
}
const query = { visitMonth: '2026-12' }
const editing = async (ask: Ask) => ({
  customerData: { changeType: '3', selectCustomerItem: (await approved(ask)).customerList[0] },
})

export default tour('/marketing/crm/visit/monthPlan', cast.salesperson, {
  'add/index': { query, stored: editing },
  'add/relationship': { query },
  'audit/auditRecord': { query: async ask => ({ auditId: (await approved(ask)).auditId }) },
  'audit/updateRecord': { query: async ask => ({ visitPlanId: (await approved(ask)).id }) },
  'detail/index': { query: async ask => ({ pageType: 'details', id: (await approved(ask)).id }) },
  'list/lastMonthVisitPlan': { query },
  'sync/index': { query },
  'sync/perfect/index': { query, stored: editing },
})
