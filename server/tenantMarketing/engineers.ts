import { anyOf, salesForce, stations } from '@/api/audience'
import { queryEngineerList } from '@/api/tenantMarketing/engineers'
import { finds, pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'
import { directStations, listedEngineersOf } from '@server/stations/stations'

serve(queryEngineerList, anyOf(stations, salesForce), ({ userName, ...page }) =>
  pageOf(
    directStations()
      .flatMap(listedEngineersOf)
      .filter(one => finds(userName, one.userName, one.phone)),
    page,
  ),
)
