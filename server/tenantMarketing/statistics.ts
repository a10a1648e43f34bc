/*
 * Answers how many customers, finished visits, receptions and cold visits the calling member has
 * brought in during a month.
 */
import { leasingStaff, queryMonthlyStatistics } from '@/api/tenantMarketing/crm'
import { serve } from '@server/core/serve'
import { endTimeOf, isCompleted } from '@server/marketing/visits/visits'
import { tenantMarket } from './customers'
import { coldVisitBook, receptionBook } from './encounters'
import { tenantVisits } from './visits'

// Customers count for whoever created them, even after a change of owner, and a visit counts in
// the month in which it ended.
serve(queryMonthlyStatistics, leasingStaff, ({ yearMonth }, { member: { id } }) => ({
  data: {
    customerNum: tenantMarket.customers.all(
      one => one.creatorId === id && one.createTime.startsWith(yearMonth),
    ).length,
    visitNum: tenantVisits.visits
      .where('memberId', id)
      .filter(one => isCompleted(one) && endTimeOf(one).startsWith(yearMonth)).length,
    receptionNum: receptionBook.count(id, yearMonth),
    coldVisitNum: coldVisitBook.count(id, yearMonth),
  },
}))
