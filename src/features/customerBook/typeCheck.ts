import { customerTypes, type CustomerBook, type Id } from '@/api/customerBook'

/** The customer types, each with the history that makes a customer this type. */
export const knownTypes = {
  A: { type: String(customerTypes.A), typeName: 'A类', history: '有发货过账历史' },
  V: { type: String(customerTypes.V), typeName: 'V类', history: '有丢单历史' },
  P: { type: String(customerTypes.P), typeName: 'P类', history: '' },
}

/** Returns the question to ask if the chosen type doesn't fit the customer's history. */
export async function typeQuestion(
  api: CustomerBook,
  { customId, query }: { customId: Id; query: { invoiceName: string } },
  typeName: string,
) {
  const answer = await api.queryClassifyCustomer({ customerId: customId, customerName: query.invoiceName })
  const known = answer?.data && knownTypes[answer.data]
  if (known?.history && known.typeName !== typeName)
    return `系统检查该客户${known.history}，请确认是否修改为${typeName}客户？`
}
