import { tour } from '@e2e/tour/examples'
import { cast } from '@server/core/cast'

export default tour('/svcdesk/bootOrder', cast.headquarters, {
  detail: { query: { id: 8206 } },
  edit: { query: { id: 8205 } },
})
