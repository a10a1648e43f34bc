import { tour } from '@e2e/tour/examples'
import { at, cast, orgs } from '@server/core/cast'

export default tour('/serviceStation/bootOrder', at(cast.headquarters, orgs.abroad), {
  detail: { query: { id: 8206 } },
  edit: { query: { id: 8205 } },
})
