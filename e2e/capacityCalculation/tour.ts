import { costCalcPageList } from '@/api/marketing/capacityCalculation'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const planIds = async (ask: Ask) =>
  (await ask(costCalcPageList, { pageNum: 1, pageSize: 3 })).list.map(({ id }) => id)
const aPlan = async (ask: Ask) => ({ id: (await planIds(ask))[0] })

export default tour('/marketing/crm/capacityCalculation', cast.salesperson, {
  calculationResults: { query: aPlan },
  calculationDetails: { query: aPlan },
  plansComparison: { query: async ask => ({ ids: (await planIds(ask)).join(',') }) },
})
