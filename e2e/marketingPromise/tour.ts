import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/marketingPromise', cast.salesperson, { details: { query: { id: 803 } } })
