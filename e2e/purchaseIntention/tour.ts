import { getIntentionList } from '@/api/marketing/intention'
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/intention', cast.salesperson, {
  detail: {
    query: async ask => ({
      id: (await ask(getIntentionList, { timeType: 'all', pageNum: 1, pageSize: 1 })).list[0].id,
    }),
  },
})
