import { getRentHouseList } from '@/api/marketing/rentHouse'
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/rentHouse', cast.salesperson, {
  rentHouseDetail: {
    query: { id: 1 },
    stored: async ask => ({
      rentHouseDetail: (await ask(getRentHouseList, { pageNum: 1, pageSize: 1 })).list[0],
    }),
  },
})
