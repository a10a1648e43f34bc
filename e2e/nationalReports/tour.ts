import { tour } from '@e2e/tour/examples'
import { salesCast } from '@server/marketing/cast'

export default tour('/marketing/crm/visit/nationalReports', salesCast.administrator, {
  customerDetail: { query: { index: 4 } },
  tableDetail: { query: { pageType: 'targetAchieved', mark: 1 } },
})
