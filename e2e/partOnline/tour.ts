import { tour } from '@e2e/tour/examples'
import { cast } from '@server/core/cast'

export default tour('/serviceStation/partOnline', cast.stationManager, {
  detail: { query: { id: 708 } },
  edit: { query: { id: 708, copy: 'true' } },
})
