import type { CustomerListItem, Id, Label } from '@/api/customerBook'
import type { MasterCustomer } from '@/api/gcustomer/crm'
import type { ActivityRow } from '@/api/marketing/activity'
import { stored, type Stored } from '@/device/storage'
import { mapLocationData } from '@/kit/places/chosenPlace'
import { keptByPage, onResult } from '@/utils/results'

/** The customer to be visited: a row of a list, or the customer whose page is open. */
export type Visited = Pick<CustomerListItem, 'id' | 'phone'>

/** A customer or an activity, chosen for the row of a form at `activeIndex`. */
type RowChoice = { id: Id; name: string; activeIndex: number; subIndex?: number } & Partial<
  Pick<ActivityRow, 'orgName' | 'type' | 'startTime'>
>

const result = <Value>(key: string) => stored<Value>(key, { until: 'restart' })

/** Hands the labels of a customer or a visit to the page that chooses them, and back. */
export const chosenLabels = (type: string) => result<Label[]>(`${type}ExistenceIdArr`)

/** The results that the pages around a customer hand to each other. */
export const results = {
  activeData: result<RowChoice>('activeData'),
  businessInformation: result<{ companyName: string; companyAddress?: string; creditNo?: string }>(
    'businessInformation',
  ),
  cancelSelectCompany: result<{ id?: Id }>('cancelSelectCompany'),
  createCustomerSuccess: result<{ id?: Id }>('createCustomerSuccess'),
  customerExistenceIdArr: chosenLabels('customer'),
  /** A customer of the master data with the chosen sales organisation, for a new visit abroad. */
  customerInfo: result<MasterCustomer>('customerInfo'),
  customIdStorage: result<{ customId: string }>('customIdStorage'),
  editCustomerSuccess: result<true>('editCustomerSuccess'),
  exsitCompany: result<{ companyName: string }>('exsitCompany'),
  getCustomerSuccess: result<{ customerId?: Id; accountName?: string }>('getCustomerSuccess'),
  mapLocationData,
  selectdCeneCustomer: result<Visited & Partial<CustomerListItem>>('selectdCeneCustomer'),
  subFleets: result<CustomerListItem[]>('subFleets'),
  visitData: result<Visited & Partial<CustomerListItem>>('visitData'),
}

export type Results = { [Key in keyof typeof results]: NonNullable<ReturnType<(typeof results)[Key]['get']>> }
export type ResultHandlers = { [Key in keyof Results]?: (result: Results[Key]) => unknown }

/** Calls `onResult` for each taker. */
export function onResults(handlers: ResultHandlers, record?: Parameters<typeof onResult>[2]) {
  const left: { [Key in keyof Results]: Stored<Results[Key]> } = results
  const listen = <Key extends keyof Results>(key: Key) => onResult(left[key], handlers[key]!, record)
  for (const key of Object.keys(handlers)) listen(key as keyof Results)
}

/** Returns the customer from whose page the user has come. It is kept over a restart. */
export const cameFrom = (id: Id | undefined = results.selectdCeneCustomer.get()?.id) =>
  keptByPage('cameFrom', 'cameFrom' in (history.state ?? {}) ? undefined : id)
