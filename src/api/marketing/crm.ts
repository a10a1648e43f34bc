import { customerBookAt, dictionariesOf, registryAt, type CustomerSave } from '@/api/customerBook'
import { get, ok200, post } from '@/api/operation'

const path = 'api/customer/app/v1'
const book = customerBookAt(path)
export const salesBook = {
  ...book,
  ...registryAt(path),
  // At home, any save with a `mergeCustomerId` merges.
  mergeSave: book.addCustomer,
  mergeUpdate: book.editCustomer,
}
export const salesDictionaries = dictionariesOf(salesBook)

/** Asks for approval to change a customer's category. Sends the whole form. */
export const convertCustomer = post<CustomerSave, { id: number }>(`${path}/convertCustomer`)

/** The company's number in the central CRM, which gives one to a company that it doesn't know yet. */
export const getCrmCustomerNo = post<
  { orgType: 'ENTERPRISE'; businessLicenseNo: string; companyName: string; telephone: string },
  string
>(`${path}/getCrmCustomerNo`, ok200)

/** How many new-energy trucks a company has. No answer: nobody knows. */
export const queryBeidouElectricityStock = get<{ companyName: string }, number | undefined>(
  `${path}/queryBeidouElectricityStock`,
  { anyWrapping: true },
)
