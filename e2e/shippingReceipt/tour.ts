import { queryReceiptList, type ReceiptStatus } from '@/api/marketing/shippingReceipt'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const first = async (ask: Ask, receiptStatus: ReceiptStatus) =>
  (await ask(queryReceiptList, { receiptStatus, pageNum: 1, pageSize: 1 })).list[0]

export default tour('/marketing/crm/shippingReceipt', cast.salesperson, {
  create: {
    async via(phone) {
      await phone.open('/marketing/crm/shippingReceipt/index')
      await phone.button('创建签收单').first().click()
    },
  },
  detail: {
    async query(ask) {
      const { id, contractId, auditFlowId } = await first(ask, '3')
      return { id, contractId, auditFlowId, receiptStatus: '3' }
    },
  },
  shipping: {
    query: async ask => ({ list: (await first(ask, '1')).receiptVinDTOS!.map(one => one.truckVin).join() }),
  },
  shippingMap: { query: async ask => ({ id: (await first(ask, '1')).id }) },
})
