import type { EarlierCustomer } from '@/api/earlierCustomers'
import { dialled } from '@/utils/phoneNumbers'

/** Returns the number to dial for a phone on a customer's page. The country is known only for the customer's own phone. */
export const numberOf = (customer: EarlierCustomer, phone: string) =>
  dialled(phone, phone === customer.phone ? customer.nationName : '')
