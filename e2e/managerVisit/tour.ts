import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const day = { id1: '20261215', visitTime: '2026-12-15', canEditCustomerVisit: 'true' }

export default tour('/marketing/crm/managerVisit', cast.branchHead, {
  oneDayVisit: { query: { ...day, fillTime: '2026-12-15 18:10:00' } },
  add: { query: { ...day, pageType: 'add' } },
})
