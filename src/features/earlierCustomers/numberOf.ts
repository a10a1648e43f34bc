import type { EarlierCustomer } from '@/api/earlierCustomers'
import { dialled } from '@/utils/phoneNumbers'

/** What to dial for a phone on a customer's page. Only for his own the country is known. */
export const numberOf = (customer: EarlierCustomer, phone: string) =>
  dialled(phone, phone === customer.phone ? customer.nationName : '')
