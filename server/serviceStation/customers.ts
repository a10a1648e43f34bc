import { signedIn } from '@/api/audience'
import {
  customerComplaint,
  getCompany,
  getCustomerDetail,
  getCustomerType,
  type CustomInfo,
  type StationCustomer,
} from '@/api/serviceStation/customer'
import { collection, newId } from '@server/core/database'
import { finds } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { companies } from '@server/marketing/companies'
import { demoStations } from './serviceOrder/cast'
import { serviceOrders } from './serviceOrders'

const invoiceCompanies = companies.map(({ name, creditNo }, index) => ({
  invoiceName: name,
  taxNo: creditNo ?? '',
  phone: String(13_957_100_000 + index * 37),
}))

/** Those who pay a station. */
export const stationCustomers = collection<StationCustomer & { orgId: number; crmNo: string }>(
  'stationCustomers',
  () =>
    demoStations.map(orgId => {
      const { invoiceName: customerName, taxNo, phone } = invoiceCompanies[0]
      return { orgId, crmNo: `C${orgId}`, orgType: 'ENTERPRISE', customerName, taxNo, phone, idNo: '' }
    }),
)
export const ourCustomers = visible(stationCustomers, '客户', (one, { org }) => one.orgId === org.id)

/** The station's record of a customer, made or brought up to date. Without papers, the phone tells who it is. */
export function keepCustomer(orgId: number, customer: StationCustomer) {
  const keyOf = ({ taxNo, idNo, phone }: StationCustomer) => taxNo || idNo || phone
  const known = stationCustomers.find(one => one.orgId === orgId && keyOf(one) === keyOf(customer))
  return known
    ? stationCustomers.update(known.id, customer)
    : stationCustomers.insert({ ...customer, orgId, crmNo: `C${newId()}` })
}

/** Refuses a form from which no invoice could be made. */
export function invoiceCustomer(info: CustomInfo): StationCustomer {
  const complaint = customerComplaint(info)
  refuseUnless(!complaint, complaint!)
  const { orgType, telephone: phone } = info
  return orgType === 'INDIVIDUAL'
    ? { orgType, phone, customerName: info.personName, idNo: info.personIdCard, taxNo: '' }
    : { orgType, phone, customerName: info.companyName, idNo: '', taxNo: info.businessLicenseNo }
}

serve(getCompany, signedIn, ({ companyName }) =>
  invoiceCompanies.filter(one => finds(companyName, one.invoiceName)).slice(0, 30),
)
serve(getCustomerDetail, signedIn, ({ crmNo }, call) => ourCustomers(call).need(one => one.crmNo === crmNo))
serve(getCustomerType, signedIn, ({ phone }) => ({
  customerType: serviceOrders.all(order => order.contactPhone === phone).length > 1 ? '重点客户' : '普通客户',
}))
