import type { CustomerListItem, Id, Label } from '@/api/customerBook'
import type { MasterCustomer } from '@/api/gcustomer/crm'
import type { ActivityRow } from '@/api/marketing/activity'
import { handOver, type HandOver, keptByPage, onResult } from '@/kit/page/handOver'
import { mapLocationData } from '@/kit/places/chosenPlace'

/** The customer to be visited: a row of a list, or the customer whose page is open. */
export type Visited = Pick<CustomerListItem, 'id' | 'phone'>

/** A customer or an activity, chosen for the row of a form at `activeIndex`. */
type RowChoice = { id: Id; name: string; activeIndex: number; subIndex?: number } & Partial<
  Pick<ActivityRow, 'orgName' | 'type' | 'startTime'>
>

/** Hands the labels of a customer or a visit to the page that chooses them, and back. */
export const chosenLabels = (type: string) => handOver<Label[]>(`${type}ExistenceIdArr`)

/** The results that the pages around a customer hand to each other. */
export const results = {
  activeData: handOver<RowChoice>('activeData'),
  businessInformation: handOver<{ companyName: string; companyAddress?: string; creditNo?: string }>(
    'businessInformation',
  ),
  cancelSelectCompany: handOver<{ id?: Id }>('cancelSelectCompany'),
  createCustomerSuccess: handOver<{ id?: Id }>('createCustomerSuccess'),
  customerExistenceIdArr: chosenLabels('customer'),
  /** A customer of the master data with the chosen sales organisation, for a new visit abroad. */
  customerInfo: handOver<MasterCustomer>('customerInfo'),
  /** An existing customer for the form of a new one. No page hands one over yet. */
  customIdStorage: handOver<{ customId: string }>('customIdStorage'),
  /** The customer's page has saved him. No page below asks for it yet. */
  editCustomerSuccess: handOver<true>('editCustomerSuccess'),
  /** The chosen company is a customer already. `businessInformation` is for one that isn't. */
  exsitCompany: handOver<{ companyName: string }>('exsitCompany'),
  getCustomerSuccess: handOver<{ customerId?: Id; accountName?: string }>('getCustomerSuccess'),
  mapLocationData,
  selectdCeneCustomer: handOver<Visited & Partial<CustomerListItem>>('selectdCeneCustomer'),
  subFleets: handOver<CustomerListItem[]>('subFleets'),
  visitData: handOver<Visited & Partial<CustomerListItem>>('visitData'),
}

export type Results = { [Key in keyof typeof results]: NonNullable<ReturnType<(typeof results)[Key]['get']>> }
export type ResultHandlers = { [Key in keyof Results]?: (result: Results[Key]) => unknown }

/** Takes what the user has chosen or done on other pages, such as a scene customer, once he is back on this one. */
export function onResults(handlers: ResultHandlers, record?: Parameters<typeof onResult>[2]) {
  const handOvers: { [Key in keyof Results]: HandOver<Results[Key]> } = results
  const listen = <Key extends keyof Results>(key: Key) => onResult(handOvers[key], handlers[key]!, record)
  for (const key of Object.keys(handlers)) listen(key as keyof Results)
}

/** Returns the id of the customer from whose page this one was opened, if any. Customers chosen later don't count. */
export const cameFrom = () =>
  keptByPage(
    'cameFrom',
    'cameFrom' in (history.state ?? {}) ? undefined : results.selectdCeneCustomer.get()?.id,
  )
