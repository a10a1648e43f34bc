import { isEqual } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import {
  customerChecks,
  getCompany,
  getCustomerDetail,
  getCustomerType,
  type CustomInfo,
  type StationCustomer,
} from '@/api/serviceStation/customer'
import { collection, newId, type Stored } from '@server/core/database'
import { finds } from '@server/core/lists'
import { organisations } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { companies } from '@server/marketing/companies'
import { taxNoOf } from '@server/office/wallet'
import { demoStations } from './serviceOrder/cast'
import { serviceOrders } from './serviceOrder'

const invoiceCompanies = companies.map(({ name, creditNo }, index) => ({
  invoiceName: name,
  taxNo: creditNo,
  phone: String(13_957_100_000 + index * 37),
}))

const company = ({ invoiceName, taxNo, phone }: (typeof invoiceCompanies)[number]): StationCustomer => ({
  orgType: 'ENTERPRISE',
  customerName: invoiceName,
  taxNo,
  phone,
  idNo: '',
})
const [regular, fleet, unlucky] = invoiceCompanies.map(company)
const person: StationCustomer = {
  orgType: 'INDIVIDUAL',
  customerName: '周德明',
  idNo: '330106198503120018',
  taxNo: '',
  phone: '13705710044',
}

/** A station's customer. `crmNo` tells customers apart, since several may share a name or a phone. */
export type Customer = Stored<StationCustomer & { orgId: number; crmNo: string }>

/** The customers of the stations as they are now. Orders keep their customer as he was then. */
export const stationCustomers = collection<Omit<Customer, 'id'>>('stationCustomers', () =>
  demoStations.map(orgId => ({ ...regular, orgId, crmNo: `C${orgId}` })),
)
export const customerWith = (crmNo: string) => stationCustomers.where('crmNo', crmNo).at(0)!
export const ourCustomers = visible(stationCustomers, '客户', (one, { org }) => one.orgId === org.id)

/** The number that proves who a customer is: of a company's tax registration, or a person's identity card. */
const papersOf = ({ taxNo, idNo }: Partial<StationCustomer>) => taxNo || idNo

/**
 * Whether two records are the same customer. Many people give their identity card only when they want an invoice, and
 * drivers may share a phone. So without papers, both name and phone have to agree.
 */
const isSameCustomer = (one: Partial<StationCustomer>, other: Partial<StationCustomer>) =>
  papersOf(one) && papersOf(other)
    ? papersOf(one) === papersOf(other)
    : !one.taxNo && !other.taxNo && one.customerName === other.customerName && one.phone === other.phone

/** The station's latest record of a customer, if possible one with papers. */
export function knownCustomer(orgId: number, customer: Partial<StationCustomer>) {
  const known = stationCustomers.where('orgId', orgId).filter(one => isSameCustomer(one, customer))
  return known.findLast(papersOf) ?? known.at(-1)
}

/** The fraction of a list price that a customer has to pay. */
export const priceShareOf = ({ taxNo }: StationCustomer) => (taxNo === regular.taxNo ? 0.95 : 1)

/**
 * Stores a station's customer, or brings his record up to date, and returns it. Invoices and transfers go by his name.
 * `before` is the customer as the form of an older order shows him: if it was left as it was, the newer record isn't
 * changed.
 */
export function keepCustomer(orgId: number, customer: StationCustomer, before?: Customer) {
  if (before && isEqual({ ...before, ...customer }, before)) return before
  const known = knownCustomer(orgId, customer)
  const customerName = customer.customerName.trim() || known?.customerName
  refuseUnless(customerName, '未查询到该税号的公司，请填写公司名称')
  return known
    ? stationCustomers.update(known.id, { ...customer, customerName, idNo: customer.idNo || known.idNo })
    : stationCustomers.insert({ ...customer, customerName, orgId, crmNo: `C${newId()}` })
}

export type DemoCustomer = 'regular' | 'fleet' | 'unlucky' | 'person' | 'station'

/** Invoices to this customer fail at first, and succeed when they are issued again. */
export const unluckyTitle = unlucky.customerName

/** Returns a demo customer for seeds. `station` is the other demo station, which has credit. */
export function demoCustomer(orgId: number, who: DemoCustomer) {
  const other = organisations.get(demoStations.find(id => id !== orgId))!
  const station = company({ invoiceName: other.name, taxNo: taxNoOf(other.id), phone: '13800138003' })
  const customer = { regular, fleet, unlucky, person, station }[who]
  return knownCustomer(orgId, customer) ?? keepCustomer(orgId, customer)
}

/** The customer in a form. Refuses a form with which no invoice could be made, or which fails the `checks`. */
export function invoiceCustomer(info: CustomInfo, checks = customerChecks(info)): StationCustomer {
  refuseWrong(checks)
  const { orgType, telephone: phone, businessLicenseNo: taxNo } = info
  if (orgType === 'INDIVIDUAL')
    return { orgType, phone, customerName: info.personName, idNo: info.personIdCard, taxNo: '' }
  const registered = invoiceCompanies.find(one => one.taxNo === taxNo)
  return { orgType, phone, customerName: registered?.invoiceName ?? info.companyName, idNo: '', taxNo }
}

serve(getCompany, signedIn, ({ companyName }) =>
  invoiceCompanies.filter(one => finds(companyName, one.invoiceName)).slice(0, 30),
)
serve(getCustomerDetail, signedIn, ({ crmNo }, call) => ourCustomers(call).need(one => one.crmNo === crmNo))
serve(getCustomerType, signedIn, ({ phone }) => ({
  customerType: serviceOrders.all(order => order.contactPhone === phone).length > 1 ? '重点客户' : '普通客户',
}))
