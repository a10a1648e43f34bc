/*
 * Puts together the national report of one day for sales administrators, and serves two smaller
 * requests, for customer levels and for the tree of branches. The report takes the sellers in the
 * caller's scope and collects their targets, signings, deliveries and work for the year, the month
 * and the day that contain the date asked for. Work is read once for the year and then narrowed,
 * while the other facts are asked for by period. The branch tables go through one function that is
 * called once for each of the three periods.
 */
import { orderBy, sumBy } from 'es-toolkit'
import { salesAdministrators } from '@/api/audience'
import {
  customerGrades,
  queryAreaList,
  queryCustomerLevelList,
  queryNationalReport,
  type BranchRow,
  type CustomerLevelRow,
} from '@/api/marketing/nationalReports'
import { sumOf } from '@/utils/money'
import { isWorkDay } from '@server/core/clock'
import { serve } from '@server/core/serve'
import type { Customer } from '@server/marketing/customerBook/market'
import { branches, branchTree } from '@server/marketing/salesOrganisation'
import { customerCountOf, matchesQuery, isBig } from './customerLists'
import { dayIn, periodOf, type Period } from './days'
import { bookOf, deliveriesOf, gradeOf, kindOf, signingsOf, targetsOf, type Purchase } from './facts'
import { amountOf, paymentsOn } from './payments'
import { scopeOf, worksIn, type Seller } from './scope'
import { ranked } from './tallies'
import {
  workWhere,
  ratiosOf,
  scoreListsOf,
  visitScoreOf,
  workWithin,
  yearsWork,
  type Work,
} from './visitReport'

function levelRows(all: { customer: Customer }[]): CustomerLevelRow[] {
  // The default picks the customers of one grade. The total row passes the whole list instead, as
  // '合计' is no grade to filter by.
  function rowOf(level: string, found = all.filter(one => gradeOf(one.customer) === level)) {
    // The row's total is the length of the list, not the sum of these three counts.
    const count = (kind: string) => found.filter(one => kindOf(one.customer) === kind).length
    return { level, A: count('A'), V: count('V'), P: count('P'), total: found.length }
  }
  return [...customerGrades.map(grade => rowOf(grade)), rowOf('合计', all)]
}

/** A row for each branch, those with most deliveries first. */
function branchRows(all: Seller[], period: Period, work: Work): BranchRow[] {
  // Facts are read once for all sellers and then split by branch, instead of being read again for
  // each branch.
  const targets = targetsOf(all, period)
  const signed = signingsOf(all, period)
  const delivered = deliveriesOf(all, period)
  // Starts from the branches, not from the facts, so a branch without sales still gets a row with
  // zeros.
  const rows = branches().map(({ id, name }) => {
    // Needs nothing but a `seller`, so the same test serves targets, signings, deliveries and
    // work.
    const isHere = ({ seller }: { seller: Seller }) => worksIn(id)(seller)
    const orders = delivered.filter(isHere)
    return {
      companyName: name,
      targetNum: sumBy(targets.filter(isHere), one => one.goal),
      signNum: sumBy(signed.filter(isHere), one => one.trucks),
      orderNum: orders.length,
      orderMoney: sumOf(orders, one => one.amount),
      visitScore: visitScoreOf(workWhere(workWithin(work, period), isHere)),
    }
  })
  // Deliveries decide first, then signings, then the visit score: of two branches with 5
  // deliveries, the one with 8 signed trucks stands above the one with 6. Sorting and ranking must
  // use the same keys.
  const keys = ['orderNum', 'signNum', 'visitScore'] as const
  return ranked(orderBy(rows, [...keys], ['desc']), keys)
}

serve(queryNationalReport, salesAdministrators, ({ queryDate }, call) => {
  const sellers = scopeOf(call)
  const day = dayIn(queryDate)
  // The order of the units must match the order of the names on the left.
  const [year, month, thatDay] = (['year', 'month', 'day'] as const).map(unit => periodOf(day, unit))
  const customers = bookOf(call, {}, day)
  const targets = targetsOf(sellers, month)
  const delivered = deliveriesOf(sellers, month)
  // Counts customers, whereas `monthFinishCarNum` counts the deliveries themselves. All three
  // kinds of purchase are taken from this month's deliveries.
  const buyers = (purchase: Purchase) => customerCountOf(delivered.filter(one => one.purchase === purchase))
  // The whole year is kept because the branch rows and the score lists need more than the day.
  // `work` holds the day alone and feeds the attendance and visit figures.
  const workOfYear = yearsWork(sellers, day)
  const work = workWithin(workOfYear, thatDay)
  const { attendanceSuccessRatio, todayVisitTargetCustomerRatio } = ratiosOf(work)
  return {
    totalManagerNum: sellers.length,
    workManagerNum: work.days.filter(one => one.state === 'present').length,
    monthRepayment: amountOf(paymentsOn(day).collected),
    monthTargetCustomerNum: targets.length,
    monthTargetCarNum: sumBy(targets, one => one.goal),
    monthSignCarNum: sumBy(signingsOf(sellers, month), one => one.trucks),
    monthFinishCarNum: delivered.length,
    yearFinishCarNum: deliveriesOf(sellers, year).length,

    totalCustomerNum: customers.length,
    bigCustomerNum: customers.filter(one => isBig(one.customer)).length,
    newPurchaseCustomerNum: buyers('new'),
    repurchaseCustomerNum: buyers('repeat'),
    typeVCustomerNum: buyers('reversal'),
    customerLevelList: levelRows(customers),

    companyYearList: branchRows(sellers, year, workOfYear),
    companyMonthList: branchRows(sellers, month, workOfYear),
    companyDailyList: branchRows(sellers, thatDay, work),

    isWorkDay: Number(isWorkDay(day)),
    todayAttendanceSuccess: work.days.filter(one => one.isQualified).length,
    todayAttendanceFail: work.days.filter(one => !one.isQualified).length,
    attendanceSuccessRatio,
    todayVisitTargetCustomerNum: work.visits.filter(one => one.isTarget).length,
    todayVisitOtherCustomerNum: work.visits.filter(one => !one.isTarget).length,
    todayVisitTargetCustomerRatio,
    ...scoreListsOf(workOfYear, day),
  }
})

// The filter runs before the counting, so the total row covers the same customers as the grades
// above it.
serve(queryCustomerLevelList, salesAdministrators, (query, call) =>
  levelRows(bookOf(call, {}, dayIn(query.queryDate)).filter(matchesQuery(query))),
)

serve(queryAreaList, salesAdministrators, (_, { member }) => branchTree(member.id))
