import type { CustomerBook, Id } from '@/api/customerBook'
import type { usePage } from '@/runtime/usePage'

/** The customer types by the letter that the server classifies a customer with. */
export const customerTypes = {
  A: { type: '11', typeName: 'A类', history: '有发货过账历史' },
  V: { type: '12', typeName: 'V类', history: '有丢单历史' },
  P: { type: '13', typeName: 'P类', history: '' },
}

/** Asks when the chosen type doesn't fit what the server knows about the customer. False ends the save. */
export async function queryCustomerType(
  api: CustomerBook,
  { customId, query, typeName }: { customId: Id; query: { invoiceName: string }; typeName: string },
  { loading, modal }: ReturnType<typeof usePage>,
) {
  const answer = await loading('加载中', () =>
    api.queryClassifyCustomer({ customerId: customId, customerName: query.invoiceName }),
  )
  const known = answer?.data && customerTypes[answer.data]
  if (!known?.history || known.typeName === typeName) return true
  return modal({ content: `系统检查该客户${known.history}，请确认是否修改为${typeName}客户？` })
}
