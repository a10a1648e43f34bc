/*
 * Describes example visits to the customer pages and the pages around visits, each with the query,
 * user or stored data it needs. Where a page needs a real customer, the query is a function that
 * gets `ask` and looks one up through `aFleet`, so no fleet's id is written down here.
 */
import { salesBook } from '@/api/marketing/crm'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import { anAllocation } from './allocation'

/**
 * Takes the first fleet of a page of one. With an empty list this is undefined, and reading `id`
 * or `name` from it throws.
 */
const aFleet = async (ask: Ask) =>
  (await ask(salesBook.getCustomerList, { customerCate: 2, pageNum: 1, pageSize: 1 })).list[0]

export default tour('/marketing/crm/client', cast.salesperson, {
  createCustom: { query: { customerCate: 2, customerCateName: '车队客户' } },
  customDetail: { query: async ask => ({ customId: (await aFleet(ask)).id, customerCate: 2 }) },
  businessInformation: { query: { regNo: '330100004100', customerCate: 1 } },
  riskProfile: {
    query: async ask => ({ custType: 'company', customerCompanyName: (await aFleet(ask)).name }),
  },
  approvalRecord: { as: cast.provinceManager },
  allocationDetails: {
    as: cast.provinceManager,
    query: anAllocation(salesBook),
    stored: { busiData: { accountName: '李娜', toAssignCustomers: [{ customerId: 1, name: '钱卫东' }] } },
  },
})

export const aroundVisits = tour('/marketing/crm', cast.salesperson, {
  'my/index': { blank: true },
  'visit/selectLabel/index': { query: { type: 'customer' } },
  'visit/endVisitSuccess': { query: async ask => ({ customerId: (await aFleet(ask)).id, customerCate: 2 }) },
})
