import { customerBookAt, dictionariesOf, type CustomerSave } from '@/api/customerBook'
import { get, ok200, post } from '@/api/operation'

export const salesBook = customerBookAt('api/customer/app/v1')
export const salesDictionaries = dictionariesOf(salesBook)

/** Asks for approval to change a customer's category. Sends the whole form. */
export const convertCustomer = post<CustomerSave, { id: number }>('api/customer/app/v1/convertCustomer')

/** The company's number in the central CRM, which gives one to a company that it doesn't know yet. */
export const getCrmCustomerNo = post<
  { orgType: 'ENTERPRISE'; businessLicenseNo: string; companyName: string; telephone: string },
  string
>('api/customer/app/v1/getCrmCustomerNo', ok200)

/** How many new-energy trucks a company has. No answer: nobody knows. */
export const queryBeidouElectricityStock = get<{ companyName: string }, number | undefined>(
  'api/customer/app/v1/queryBeidouElectricityStock',
  { anyWrapping: true },
)
