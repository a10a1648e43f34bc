/*
 * Sets up the tenant market's visits on the shared visit code, then adds their to-dos and
 * replacement cards. The rules check a visit's demand at each save, and at the end ask for more;
 * after the end or a correction, the demand may pass on to the customer's record. The function and
 * rules name tenantVisits inside their bodies, so they must not run before serveVisits has
 * returned.
 */
import { isEqual } from 'es-toolkit'
import { leasingStaff, tenantReplacementApi, tenantTodoApi, tenantVisitApi } from '@/api/tenantMarketing/crm'
import { demandChecks, wholeDemandChecks } from '@/api/tenantMarketing/demand'
import { isEmpty } from '@/utils/form'
import type { Stored } from '@server/core/database'
import { members } from '@server/core/people'
import { refuseWrong } from '@server/core/refusal'
import { canModify } from '@server/marketing/customerBook/customers'
import { demoApplications } from '@server/marketing/demoVisits'
import { serveVisits } from '@server/marketing/visits'
import { serveReplacementCards } from '@server/marketing/visits/replacementCards'
import { serveVisitTodos } from '@server/marketing/visits/todos'
import {
  completedVisits,
  demandIn,
  endTimeOf,
  visitMarketOf,
  type Visit,
  type VisitMarket,
} from '@server/marketing/visits/visits'
import { tenantMarket, withDemand } from './customers'
import { demoTodos, demoVisits } from './demoVisits'

const { customers, staff } = tenantMarket

/** Writes a visit's demand into the customer's record, unless a later visit has done so. */
function saveDemandToCustomer(visit: Stored<Visit>) {
  const { customerId, memberId } = visit
  const demand = demandIn(tenantVisits, visit)
  const customer = customers.get(customerId)
  // The visit keeps this demand even if the conditions below leave the customer's record alone.
  tenantVisits.visits.update(visit.id, { customerDemandZsyDTO: demand })
  // `<=` lets the visit pass the comparison with itself. If another visit ended at 11:00, one that
  // ended at 10:00 fails here.
  const isLatest = completedVisits(tenantVisits, customerId).every(one => endTimeOf(one) <= endTimeOf(visit))
  if (customer && demand && isLatest && canModify(customer, members.get(memberId)!))
    customers.update(customer.id, withDemand(customer, demand))
}

export const tenantVisits: VisitMarket = serveVisits(
  visitMarketOf({
    name: 'tenant',
    api: tenantVisitApi,
    book: tenantMarket,
    audience: leasingStaff,
    rules: {
      datumOf: () => 'GCJ-02',
      returnDatum: 'GCJ-02',
      returnNeedsPhoto: true,
      briefingColon: '：',
      checkSave: visit => refuseWrong(demandChecks(visit.customerDemandZsyDTO)),
      // Only visits of the present version need a whole demand and a summary.
      checkEnd: visit =>
        visit.version === 3 &&
        refuseWrong([
          ...(visit.customerId ? wholeDemandChecks(demandIn(tenantVisits, visit)) : []),
          [isEmpty(visit.visitedRemark), '请填写今日拜访总结'],
        ]),
      afterEnd: saveDemandToCustomer,
      // A correction also changes the customer's record, unless that has other data by now.
      afterCorrection(visit, before) {
        const known = customers.get(visit.customerId)?.customerDemandZsyDTO
        // If the record still equals the demand from before the correction, it is replaced; if it
        // differs, the customer's data stays. The checks in saveDemandToCustomer apply here too.
        if (isEqual(known, before.customerDemandZsyDTO)) saveDemandToCustomer(visit)
      },
    },
    seed: demoVisits,
    todoSeed: demoTodos,
  }),
)

serveVisitTodos(tenantVisits, tenantTodoApi)

serveReplacementCards(tenantVisits, {
  api: tenantReplacementApi,
  // The approvers are looked up by member at each call, so the step has no fixed list.
  stepsOf: memberId => ({ 经理审批: staff.managersOf(memberId) }),
  seed: () => demoApplications(tenantVisits, 3, '客户看了两处厂房，希望延长免租期。'),
})
