import { mothTrades } from '@/api/office/myWallet'
import { cast, today } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/office/myWallet', cast.serviceAdvisor, {
  billDetail: {
    async query(ask) {
      const { list } = await ask(mothTrades, { month: today.slice(0, 7), pageNum: 1, pageSize: 1 })
      return { busiSn: list[0].busiSn }
    },
  },
})
