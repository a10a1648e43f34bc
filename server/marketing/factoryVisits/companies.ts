import type { Company, VisitorCompany } from '@/api/marketing/returnToCompanyInspection'
import type { Stored } from '@server/core/database'
import { members } from '@server/core/people'
import { contracts, quantityOf } from '@server/marketing/contracts/contracts'
import { canModify, findCustomer } from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import { textsOf } from '@server/marketing/customerBook/views'
import { salesMarket } from '@server/marketing/salesCustomers'
import { textOf } from './dictionaries'
import type { Application } from './kinds'

export const customersOf = (memberId: number) =>
  salesMarket.customers.all(one => canModify(one, members.get(memberId)!))

export function companyOf(customer: Stored<Customer>): VisitorCompany {
  const { id, name, customerCate, remark, fullAddress, contactInfos = [] } = customer
  const { typeName, levelName } = textsOf(salesMarket, customer)
  return {
    customerId: String(id),
    customerName: name,
    customerCate: String(customerCate),
    customerType: typeName,
    customerLevel: levelName,
    companyInfoSupplement: remark || fullAddress || '',
    companyAiSummary: '',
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
    contactInfos: contactInfos.map(({ name, phone, sex, position, decisionType }) => ({
      name,
      phone,
      sex,
      position,
      decisionType,
      decisionTypeName: textOf('decision_type', decisionType),
    })),
  }
}

/**
 * An application with the present names of its companies, which may have been merged or renamed. Visitors name their
 * company, so they change, too.
 */
export function upToDate<T extends Pick<Application, 'basicInfo' | 'visitorList'>>(application: T): T {
  const { basicInfo, visitorList } = application
  const today = (company: Company) => {
    const customer = findCustomer(salesMarket, company.customerId)
    return customer ? { ...company, customerId: String(customer.id), customerName: customer.name } : company
  }
  const companies = basicInfo.customerList
  const nowOf = new Map(companies.map(one => [one.customerName, today(one)]))
  const isMergedInto = (one: Company) => (other: Company) =>
    one.customerId !== other.customerId && today(one).customerId === other.customerId
  const customerList = companies.filter(one => !companies.some(isMergedInto(one))).map(today)
  return {
    ...application,
    basicInfo: { ...basicInfo, customerList },
    visitorList: visitorList.map(one => {
      const company = nowOf.get(one.companyName ?? '')
      return company ? { ...one, companyName: company.customerName, companyId: company.customerId } : one
    }),
  }
}
