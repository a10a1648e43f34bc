import { visitPlanReplayList } from '@/api/marketing/monthPlans'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const review = (place: number, visitMonth: string) => async (ask: Ask) => ({
  visitPlanId: (await ask(visitPlanReplayList, { year: 2026 }))[place].visitPlanId,
  visitMonth,
})

export default tour('/marketing/crm/visit/planReview', cast.salesperson, {
  edit: { query: review(0, '2026-11') },
  details: { query: review(1, '2026-10') },
})
