import { omit, pick } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { customerCates, formFields } from '@/api/customerBook'
import {
  convertCustomer,
  getCrmCustomerNo,
  queryBeidouElectricityStock,
  salesBook,
} from '@/api/marketing/crm'
import { customerCluePut } from '@/api/marketing/regionalLeadPool'
import { isSame } from '@/utils/form'
import { addressFields } from '@/utils/regions'
import { approvalKind } from '@server/core/approvals'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { companies, companyNamed, troubles } from './companies'
import { marketOf, serveCustomerBook, serveRegistry } from './customerBook'
import { customerToChange, customerWith, pageOfCustomer } from './customerBook/customers'
import type { Customer } from './customerBook/market'
import { hasOpenRequest } from './customerBook/rights'
import { changeCustomer, changesOf, checkSave, refuseNamesake } from './customerBook/saving'
import { demoCustomers } from './demoCustomers'
import { labelGroups, salesDictionaries, textOf, visitLabelGroups } from './dictionaries'
import { endLead, ownOpenLead } from './leads/leads'
import {
  isSalesManager,
  managersOf,
  placeInCompany,
  salesPeople,
  unitOf,
  unitsManagedBy,
  unitsReadBy,
} from './salesOrganisation'

const { fleet, person } = customerCates

export const salesMarket = serveCustomerBook(
  marketOf('sales', {
    title: '销售',
    root: '/marketing/crm',
    api: salesBook,
    audience: salesForce,
    staff: {
      unitOf,
      unitsReadBy,
      managersOf,
      placeInCompany,
      isManager: isSalesManager,
      manages: (id, otherId) => unitsManagedBy(id).has(unitOf(otherId)?.id ?? 0),
      people: salesPeople,
    },
    dictionaries: salesDictionaries,
    labels: { customer: labelGroups, visit: visitLabelGroups },
    rules: { ownFields: { ...formFields.sales, crmNo: '' } },
    seed: demoCustomers,
  }),
)
serveRegistry(salesMarket, salesBook)
const { customers } = salesMarket

/** The categories between which a customer can change. */
const convertible = [fleet, person]

const endRequest = ({ data }: { data: { customerId: number } }) =>
  void customers.update(data.customerId, { customerTypeConvertFlowId: '' })

/** The fields that change together with the category, after the approval. The others are saved at once. */
const categoryFields = [
  'name',
  'companyId',
  'phone',
  ...addressFields,
  'fullAddress',
  'orgNature',
  'orgTrade',
  'orgSale',
  'orgBuyNum',
  'onlineMarket',
  'level',
  'customerProperty',
  'customerCate',
] as const

interface Conversion {
  customerId: number
  customerIds: number[]
  changes: Partial<Customer>
}

const conversions = approvalKind<Conversion>('销售客户类型转换', {
  passed: ({ data: { customerId, changes } }) =>
    changeCustomer(salesMarket, customerWith(salesMarket, customerId), {
      ...changes,
      customerTypeConvertFlowId: '',
    }),
  rejected: endRequest,
  withdrawn: endRequest,
})

serve(convertCustomer, salesForce, (save, { member }) => {
  const customer = customerToChange(salesMarket, save.id, member)
  const { id, name, customerCate } = customer
  const codes = [customerCate, save.customerCate].map(String)
  refuseUnless(
    !isSame(codes[0], codes[1]) && codes.every(code => convertible.includes(code)),
    '该客户类型不能转换',
  )
  refuseUnless(!hasOpenRequest(salesMarket, id), '该客户已有申请在审批中', 409)
  checkSave(salesMarket, save, customer)
  refuseNamesake(salesMarket, { name: save.name.trim(), customerCate: codes[1] }, customer)
  const changes = changesOf(salesMarket, customer, save)
  changeCustomer(salesMarket, customer, omit(changes, categoryFields))
  const [before, after] = codes.map(code => textOf('customerCate', code))
  const approval = conversions.start({
    title: `${before}转为${after}：${name}`,
    applicant: member,
    steps: { 经理审批: managersOf(member.id) },
    data: { customerId: id, customerIds: [id], changes: pick(changes, categoryFields) },
    appUrl: pageOfCustomer(salesMarket, customer),
  })
  customers.update(id, { customerTypeConvertFlowId: String(approval.id) })
  return { id }
})

serve(getCrmCustomerNo, salesForce, ({ companyName }) => {
  const company = companyNamed(companyName)
  refuseUnless(company, 'CRM中没有该企业', 404)
  refuseUnless(companyName !== troubles.centralCrm, '该企业在CRM中已冻结，不能生成客户编号', 500)
  return `CRM${company.regNo.slice(-6).padStart(8, '0')}`
})

/** The number of electric trucks that a company has on the Beidou network, as a proposal for the customer's form. */
serve(queryBeidouElectricityStock, salesForce, ({ companyName }) => {
  if (companyName === troubles.holdings) return undefined
  const index = companies.findIndex(one => one.name === companyName)
  return index < 0 ? 0 : (index * 3) % 17
})

/** Notes that the buyer of a lead is a customer already. */
serve(customerCluePut, salesForce, ({ id, clueNum }, { member }) => {
  endLead(ownOpenLead(clueNum, member), customerToChange(salesMarket, id, member).id)
})
