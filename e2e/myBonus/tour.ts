import { queryAwardList } from '@/api/marketing/bonus'
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/myBonus', cast.salesperson, {
  detail: {
    query: async ask => {
      const { data } = await ask(queryAwardList, { type: 4, pageNum: 1, pageSize: 10 })
      return { id: data!.contractList!.list.at(-1)!.id }
    },
  },
})
