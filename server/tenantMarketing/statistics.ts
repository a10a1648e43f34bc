import { signedIn } from '@/api/audience'
import { queryMonthlyStatistics } from '@/api/tenantMarketing/crm'
import { serve } from '@server/core/serve'
import { salesMarket } from '@server/marketing/salesCustomers'

/** Counted from the caller's customers in sales, the only market so far. Nobody records receptions yet. */
serve(queryMonthlyStatistics, signedIn, ({ yearMonth }, { member }) => {
  const mine = salesMarket.customers.all(one => one.accountId === member.id)
  const count = (times: string[]) => times.filter(time => time.startsWith(yearMonth)).length
  return {
    data: {
      customerNum: count(mine.map(one => one.createTime)),
      visitNum: count(
        mine.flatMap(one => salesMarket.visits.of(one.id).past).map(visit => visit.endVisitTime),
      ),
      receptionNum: 0,
      signNum: count(
        mine.flatMap(one => salesMarket.deals.of(one.id).customerResps ?? []).map(deal => deal.signDate),
      ),
    },
  }
})
