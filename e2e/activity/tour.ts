import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/activity', cast.salesperson, { activityDetail: { query: { id: 1 } } })
