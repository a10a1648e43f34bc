import { electricContractList, relatedOrderList } from '@/api/marketing/salesContract'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const page = { pageNum: 1, pageSize: 8 }
const contractId = 801

const contract = async (ask: Ask) =>
  (await ask(electricContractList, { ...page, tabStatus: 0 })).list.find(
    one => one.contractId === contractId,
  )!

async function twoOrders(ask: Ask) {
  const { list } = await ask(relatedOrderList, { ...page, contractId })
  return {
    contractNumber: (await contract(ask)).contractNumber,
    orderNos: list
      .slice(2, 4)
      .map(one => one.orderNo)
      .join(),
  }
}

export default tour('/marketing/crm/salesContract', cast.salesperson, {
  details: { query: { contractId }, stored: async ask => ({ contractBaseInfo: await contract(ask) }) },
  customerOrderSchedule: { query: twoOrders },
})
