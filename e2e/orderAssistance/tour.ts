import { queryAssitList } from '@/api/marketing/dailyWork'
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/orderAssistance', cast.salesperson, {
  detail: {
    query: async ask => ({ id: (await ask(queryAssitList, { pageNum: 1, pageSize: 1 })).list[0].id }),
  },
})
