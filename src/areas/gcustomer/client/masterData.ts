import { pickBy } from 'es-toolkit'
import { getCustomer, type MasterCustomer } from '@/api/gcustomer/crm'
import { isNotEmpty } from '@/utils/form'

/** Returns the customer once for each of its sales organisations, with the fields of the master record. */
export async function organisationsOf({ mcs_sapnumber }: MasterCustomer): Promise<MasterCustomer[]> {
  const { masterCustomerInfo, customerExtendInfo } = (await getCustomer({ searchKey: mcs_sapnumber })).data
  const master = pickBy(masterCustomerInfo?.[0] ?? {}, isNotEmpty)
  return (customerExtendInfo ?? []).map(entry => ({ mcs_id: '', ...entry, ...master }))
}

const needed: (keyof MasterCustomer)[] = [
  'mcs_accountcategory',
  'mcs_accountstage',
  'mcs_accounttype',
  'mcs_country',
  'mcs_countrycode',
  'mcs_englishname',
  'mcs_id',
  'mcs_name',
  'mcs_regioncode',
  'mcs_regionname',
  'mcs_sapnumber',
]

export const isComplete = (customer: MasterCustomer) => needed.every(field => isNotEmpty(customer[field]))
