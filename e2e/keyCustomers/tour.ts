import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/visit/keyCustomers', cast.provinceManager, {
  companyCustomers: { as: cast.branchHead },
  customersList: { query: { type: 1, buyMonth: Date.parse('2026-12-10') } },
})
