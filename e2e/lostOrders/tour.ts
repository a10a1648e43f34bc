import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/visit/lostOrders', cast.salesperson, {
  detail: { query: { type: 'view', id: 840 } },
  association: { query: { enterDate: '2026-12-13', quantity: 2 } },
})
