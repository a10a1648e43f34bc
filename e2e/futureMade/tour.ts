/*
 * Opens the order page with the first order listed under status 4, so the demo data must have one.
 */
import { getVisualizationList } from '@/api/futureMade/orderVisibility'
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const completed = { status: '4', orderNo: '', pageNum: 1, pageSize: 1 }

export default tour('/futureMade/orderVisibility', cast.salesperson, {
  detail: { query: async ask => ({ id: (await ask(getVisualizationList, completed)).list[0].id }) },
})
