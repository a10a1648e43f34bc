/*
 * Answers the daily and the monthly report on the representatives, that is, sellers who head no
 * unit. The daily one names those with attendance faults or with planned customers left unvisited,
 * and the monthly one names the best scored and the hardest working. Both read the facts anew for
 * each request.
 */
import { groupBy, orderBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { queryDailyReport, queryMonthReport } from '@/api/marketing/scores'
import { serve } from '@server/core/serve'
import { attendanceOf } from '@server/marketing/reports/attendance'
import { dayIn, periodOf } from '@server/marketing/reports/days'
import { kindOf, signingsOf, targetsOf, visitsOf, type Kind } from '@server/marketing/reports/facts'
import { allSellers } from '@server/marketing/reports/scope'
import { countOf, hoursOf, attendanceFaultOf } from '@server/marketing/reports/tallies'
import { inDays } from '@server/core/clock'
import { isRepresentative, profileScores } from './records'

const revisitDays = 30
const roleModels = 3
const longestVisitors = 10

const representatives = () => allSellers().filter(isRepresentative)

serve(queryDailyReport, salesForce, ({ dateStr }) => {
  const sellers = representatives()
  const day = dayIn(dateStr)
  const days = attendanceOf(sellers, periodOf(day, 'day'))
  const sellersWithFault = (fault: ReturnType<typeof attendanceFaultOf>) =>
    days.filter(one => attendanceFaultOf(one) === fault).map(({ seller }) => ({ name: seller.name }))

  const lately = { from: inDays(-revisitDays, day), to: day }
  // Holds the customers visited by any of the representatives, so a colleague's visit also takes a
  // customer off the waiting list. The period may reach into the former month, though the targets
  // are those of the day's month.
  const visited = new Set(visitsOf(sellers, lately).map(one => one.customer?.id))
  const waiting = targetsOf(sellers, periodOf(day, 'month')).filter(one => !visited.has(one.customer.id))
  /** Who hasn't visited planned customers of this kind lately, and how many. */
  const sellersWithUnvisited = (kind: Kind) =>
    sellers
      .map(({ id, name }) => ({
        name,
        num: countOf(waiting, one => one.seller.id === id && kindOf(one.customer) === kind),
      }))
      .filter(one => one.num)

  // Customers of kinds other than A and V may be waiting, too, but aren't reported.
  return {
    dailySkipWorkOneDay: sellersWithFault('wholeDay'),
    dailySkipWorkHalfDay: sellersWithFault('halfDay'),
    dailyWorkLack: sellersWithFault('short'),
    dailyPlanCustomerNoVisitA: sellersWithUnvisited('A'),
    dailyPlanCustomerNoVisitV: sellersWithUnvisited('V'),
  }
})

serve(queryMonthReport, salesForce, ({ dateStr }) => {
  // The scores are read at the end of this period, and profileScores finds nobody for a day after
  // today.
  const month = periodOf(dayIn(dateStr), 'month')
  const sellers = representatives()
  const visits = groupBy(visitsOf(sellers, month), one => one.seller.id)
  const signers = new Set(signingsOf(sellers, month).map(one => one.seller.id))
  const visitors = sellers.map(seller => ({ seller, hours: hoursOf(visits[seller.id] ?? []) }))
  // Unit heads are removed before the slice, so three representatives remain if there are enough.
  // For the fighters the slice comes first: if four of the ten longest visitors signed nothing,
  // six names are left and nobody moves up.
  return {
    monthBenchmark: profileScores(month.to)
      .filter(one => isRepresentative(one.seller))
      .slice(0, roleModels)
      .map(one => one.scores),
    monthFighter: orderBy(visitors, ['hours'], ['desc'])
      .slice(0, longestVisitors)
      .filter(({ seller, hours }) => hours && signers.has(seller.id))
      .map(({ seller }) => ({ name: seller.name })),
  }
})
