import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/marketing/crm/insurance', cast.salesperson, {
  add: { query: { id: 802 } },
  upload: { query: { id: 804, type: 'upload', formType: 'bx' } },
  uploadNew2: { query: { id: 804, type: 'upload', formType: 'bd' } },
})
