import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/briefing', cast.branchHead, {
  info: { query: { companyId: 301, deptId: 'null', companyDisabled: 1 } },
  trend: { query: { page: 'marketingCompanyBriefing' } },
})
