import type { EarlierCustomer } from '@/api/earlierCustomers'
import { dialled } from '@/utils/phoneNumbers'

/** Returns the number to dial for a phone on a customer's page, with the country's code for the customer's own phone. */
export const numberToDial = (customer: EarlierCustomer, phone: string) =>
  dialled(phone, phone === customer.phone ? customer.nationName : '')
