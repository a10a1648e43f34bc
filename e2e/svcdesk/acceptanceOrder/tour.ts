import { tour } from '@e2e/tour/examples'
import { cast } from '@server/core/cast'

export default tour('/svcdesk/acceptanceOrder', cast.headquarters, {
  check: { query: { id: 8103 } },
  detail: { query: { id: 8104 } },
})
