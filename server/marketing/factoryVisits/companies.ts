/*
 * Connects applications with the customer book. It finds the customers a member may choose, turns
 * a customer into the company details an application stores, and renews names and ids in
 * applications that were stored earlier. The results are new objects, so callers decide whether to
 * store them.
 */
import type { Company, VisitorCompany } from '@/api/marketing/returnToCompanyInspection'
import type { Stored } from '@server/core/database'
import { members } from '@server/core/people'
import { contracts, quantityOf } from '@server/marketing/contracts/contracts'
import { canModify, findCustomer } from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import { textsOf } from '@server/marketing/customerBook/views'
import { salesMarket } from '@server/marketing/salesCustomers'
import { entriesOf } from './dictionaries'
import type { Application } from './kinds'

/** The customers whom a member looks after, alone or as an assistant. */
export const customersOf = (memberId: number) =>
  salesMarket.customers.all(one => canModify(one, members.get(memberId)!))

/** A fleet's contacts have types of their own, which count as named by the user. */
const decisionTypeOf = (name: string) =>
  entriesOf('decision_type').find(one => one.dicValue === name)?.dicCode ?? 0

/** A customer as the company of visitors. */
export function companyOf(customer: Stored<Customer>): VisitorCompany {
  const { id, name, customerCate, remark, fullAddress, contactInfos = [] } = customer
  const { typeName, levelName } = textsOf(salesMarket, customer)
  // Contracts without a sign date are left out of the orders. The rest get midnight as their time
  // and are sorted as text, newest first. A contact without a decision type keeps that gap, while
  // a name the dictionary doesn't know becomes 0, which is free because the codes start at 1.
  return {
    customerId: String(id),
    customerName: name,
    customerCate: String(customerCate),
    customerType: typeName,
    customerLevel: levelName,
    companyInfoSupplement: remark || fullAddress || '',
    companyAiSummary: '', // nobody writes summaries here
    orderRecordList: contracts
      .where('customerId', id)
      .filter(one => Boolean(one.signDate))
      .map(one => ({
        recordDate: `${one.signDate} 00:00:00`,
        contractNo: one.contractNumber,
        recordType: '整车销售',
        carNum: quantityOf(one),
      }))
      .sort((a, b) => b.recordDate.localeCompare(a.recordDate)),
    contactInfos: contactInfos.map(({ name, phone, sex, position, decisionTypeName }) => ({
      name,
      phone,
      sex,
      position,
      decisionType: decisionTypeName && decisionTypeOf(decisionTypeName),
      decisionTypeName,
    })),
  }
}

/** An application with the present names and ids of its companies, also beside its visitors. */
export function withPresentCompanies<T extends Pick<Application, 'basicInfo' | 'visitorList'>>(
  application: T,
): T {
  const { basicInfo, visitorList } = application
  // A company that the book doesn't know stays as stored.
  const presentOf = (company: Company) => {
    const customer = findCustomer(salesMarket, company.customerId)
    return customer ? { ...company, customerId: String(customer.id), customerName: customer.name } : company
  }
  // Keyed by the stored names, because visitors refer to their company by that name. If A is now
  // called B, the key A leads to B, and a visitor of A gets B's name and id.
  const presentByName = new Map(basicInfo.customerList.map(one => [one.customerName, presentOf(one)]))
  return {
    ...application,
    basicInfo: { ...basicInfo, customerList: basicInfo.customerList.map(presentOf) },
    visitorList: visitorList.map(one => {
      // A visitor whose company is not among the application's companies stays unchanged.
      const company = presentByName.get(one.companyName ?? '')
      return company ? { ...one, companyName: company.customerName, companyId: company.customerId } : one
    }),
  }
}
