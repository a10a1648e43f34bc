import { h } from 'vue'
import {
  tenantReplacementApi,
  tenantTodoApi,
  tenantVisitApi,
  uploadTenantEvents,
} from '@/api/tenantMarketing/crm'
import { visitStatuses, visitTypes } from '@/api/visits'
import { tenantMarket } from '@/features/customerBook/markets/tenant'
import type { VisitMarket } from '@/features/visits/market'
import type { Positioning } from '@/features/visits/positioning'
import RegionRow from '@/features/visits/rows/RegionRow.vue'
import { blankVisit, isPastCorrection, phoneClock } from '@/features/visits/visitRecord'
import { getGcj02Location } from '@/services/location'

const root = '/tenantMarketing'

/** All points of leasing are in GCJ-02. */
export const position: Positioning = { limit: 8000, source: getGcj02Location }

/** A section reaches from its key word to the next one, over any number of lines. Of several alike, the last counts. */
const briefingSection = (content: string, keyWord: string) =>
  content
    .split(/(?=(?:summary|factor|suggestion)：)/)
    .findLast(section => section.startsWith(`${keyWord}：`))
    ?.slice(keyWord.length + 1)
    .trim()

export const tenantVisits: VisitMarket = {
  book: tenantMarket,
  api: tenantVisitApi,
  todos: { api: tenantTodoApi, root },
  replacementCards: { api: tenantReplacementApi, root, byApproval: true },
  usageEvents: uploadTenantEvents,
  briefingSection,
  openVisit: (open, { id }) => open(`${root}/visit/detail/index`, { id }),
  defaults: () => ({ ...blankVisit(), customerDemandZsyDTO: {} }),
  // Here, visits of every version send the customer's pain points, not only those of version 3.
  saveFields: visit => ({ customerBlockReqs: visit.customerBlockList }),
  isLocked: isPastCorrection,
  isNotDepart: ({ visitType, status }) =>
    status === (visitType === visitTypes.phone ? visitStatuses.started : visitStatuses.departed),
  clock: phoneClock,
  phoneTime: phoneClock,
  regionRow: (props: InstanceType<typeof RegionRow>['$props']) =>
    h(RegionRow, { ...props, source: position.source }),
  typedGoalType: visitTypes.offline,
  tracksPosition: true,
  checksNotice: false,
  asksForTrips: true,
  cancelsWith: 'getVisitCancel',
}
