/*
 * Opens the log's details page with the id of the first log listed.
 */
import { workLogList } from '@/api/marketing/dailyWork'
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/workLog', cast.salesperson, {
  details: { query: async ask => ({ id: (await ask(workLogList, { pageNum: 1, pageSize: 1 })).list[0].id }) },
})
