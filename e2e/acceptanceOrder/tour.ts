import { tour } from '@e2e/tour/examples'
import { at, cast, orgs } from '@server/core/cast'

export default tour('/serviceStation/acceptanceOrder', at(cast.headquarters, orgs.abroad), {
  check: { query: { id: 8104 } },
  detail: { query: { id: 8104 } },
})
