import { pick } from 'es-toolkit'
import { anyOf, salesForce, stations } from '@/api/audience'
import { queryEngineerList } from '@/api/tenantMarketing/engineers'
import { pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'
import { findEngineers } from '@server/stations/stations'

/** Who can take over an engineer's tools. */
serve(queryEngineerList, anyOf(stations, salesForce), ({ userName, ...page }) =>
  pageOf(findEngineers(userName), page, one => pick(one, ['userName', 'phone', 'workNo'])),
)
