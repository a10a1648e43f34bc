/*
 * Supplies the page tour with visits for the old visit pages under three path prefixes. The same
 * examples are built for each, with that area's user, API and visit status.
 */
import { internationalVisitApi } from '@/api/gcustomer/visits'
import { salesVisitApi } from '@/api/marketing/visits'
import { tenantVisitApi } from '@/api/tenantMarketing/crm'
import type { VisitOperations } from '@/api/visits'
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import type { Actor } from '@server/core/cast'
import { internationalCast } from '@server/gcustomer/cast'
import { tenantCast } from '@server/tenantMarketing/cast'
import { earlierVisit } from './visits'

/**
 * earlierVisit returns a function here, so a visit is looked up only when that function is called
 * with an asker. The cancelled page always takes status 4, whatever status is passed.
 */
const examples = (as: Actor, api: VisitOperations, status: number) => ({
  cancelled: { query: earlierVisit(api, 4) },
  details: { as, query: earlierVisit(api, status) },
  newDetail: { as, query: earlierVisit(api, status, 1) },
})

const { representative } = internationalCast
const { officer } = tenantCast

export default tour(
  '/marketing/crm/visit/comm',
  cast.salesperson,
  examples(cast.salesperson, salesVisitApi, 0),
)
export const abroad = tour(
  '/gcustomer/visit/comm',
  representative,
  examples(representative, internationalVisitApi, 3),
)
export const tenants = tour('/tenantMarketing/visit/comm', officer, examples(officer, tenantVisitApi, 2))
