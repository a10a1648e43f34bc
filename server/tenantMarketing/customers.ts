import { customerCates, formFields, type PropertyDemand } from '@/api/customerBook'
import {
  companySearches,
  editCompanyName,
  leasingStaff,
  tenantBook,
  uploadTenantEvents,
} from '@/api/tenantMarketing/crm'
import { demandChecks, levelOf } from '@/api/tenantMarketing/demand'
import type { Check } from '@/utils/checks'
import { isSame } from '@/utils/form'
import { thisMonth } from '@server/core/clock'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { companyNamed, searchCompanies } from '@server/marketing/companies'
import { marketOf, serveCustomerBook } from '@server/marketing/customerBook'
import { customerWith, isOwnedBy } from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import { joinedDemand } from '@server/marketing/customerBook/merging'
import { refuseNamesake } from '@server/marketing/customerBook/saving'
import { isMobileNumber } from '@/utils/phoneNumbers'
import { demoCustomers } from './demoCustomers'
import { labels, tenantDictionaries } from './dictionaries'
import { closeEncounter } from './encounters'
import { tenantStaff } from './staff'

const { scene, fleet, person } = customerCates
const companies = [scene, fleet]

/** A demand, and the level that follows from it. */
export const withDemand = (customer: Customer, customerDemandZsyDTO?: PropertyDemand) => ({
  customerDemandZsyDTO,
  level: Number(levelOf(customer, customerDemandZsyDTO)),
})

/** The first of these records' demands that isn't empty. A form without the tab for it sends an empty one. */
const demandOf = (...holders: (Pick<Customer, 'customerDemandZsyDTO'> | undefined)[]) =>
  holders.map(one => one?.customerDemandZsyDTO).find(demand => Object.keys(demand ?? {}).length)

function checksOf({ phone, customerCate, industriesClass }: Customer): Check[] {
  const isCompany = companies.includes(String(customerCate))
  return [
    [isCompany && !industriesClass, '请选择行业分类'],
    [!isCompany && !isMobileNumber(phone), '请输入正确的手机号'],
  ]
}

export const tenantMarket = serveCustomerBook(
  marketOf('tenant', {
    title: '招商',
    root: '/tenantMarketing',
    api: tenantBook,
    audience: leasingStaff,
    staff: tenantStaff,
    dictionaries: tenantDictionaries,
    labels,
    rules: {
      ownFields: { ...formFields.tenant, customerDemandZsyDTO: {} },
      assistantFields: ['contactInfos', 'customerDemandZsyDTO', 'painPoints', 'labels', 'remark'],
      companies,
      convertible: [fleet, person],
      asksReason: true,
      roles: { charge: '主责人', assist: '协助人' },
      requestsPage: () => `/tenantMarketing/client/approvalRecord?month=${thisMonth()}`,
      closeOrigin: closeEncounter,
      settle(saved, before) {
        refuseWrong([...checksOf(saved), ...demandChecks(saved.customerDemandZsyDTO)])
        return {
          ...withDemand(saved, demandOf(saved, before)),
          creatorId: saved.creatorId ?? saved.accountId,
        }
      },
    },
    seed: demoCustomers,
  }),
)

const { customers } = tenantMarket

tenantMarket.onMerge.push((fromId, intoId) => {
  const [from, into] = [fromId, intoId].map(id => customers.get(id)!)
  customers.update(
    intoId,
    withDemand(into, joinedDemand(from.customerDemandZsyDTO, into.customerDemandZsyDTO)),
  )
})

serve(editCompanyName, leasingStaff, ({ id, newCustomerName: name, companyId, ...sent }, { member }) => {
  const customer = customerWith(tenantMarket, id)
  refuseUnless(isOwnedBy(customer, member), '只有责任人可以修改客户名称', 403)
  refuseUnless(isSame(customer.customerCate, scene), '该类型的客户不能修改名称')
  refuseUnless(companyNamed(name)?.eid === companyId, '请在公司列表中选择公司名称')
  refuseNamesake(tenantMarket, { ...customer, name }, customer)
  const address = sent.address.trim() || customer.address
  const fullAddress = [customer.provinceName, customer.cityName, customer.areaName, address].join('')
  const changed = customers.update(customer.id, { name, companyId, address, fullAddress })
  for (const follow of tenantMarket.onChange) follow(customer, changed)
})

for (const search of Object.values(companySearches)) serve(search, leasingStaff, searchCompanies)

/** Usage statistics aren't kept here. */
serve(uploadTenantEvents, leasingStaff, () => {})
