import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/media', cast.salesperson, {
  'set/credential': { query: { time: '2026-11' } },
  'set/detail': { query: { id: 2, time: '2026-10' } },
})
