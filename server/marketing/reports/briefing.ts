/*
 * Answers the requests of the sales briefing: the list of units, the signings and deliveries of a
 * day, the totals so far, the month's funnel and the daily trend. Apart from the list of units, a
 * handler first turns the caller and the chosen units into sellers, and the requested text into a
 * day and a period that ends on it. It then reads the facts of these sellers and reduces them to
 * numbers of trucks and customers with their shares. Nothing is stored here, so each answer is
 * counted anew from the facts.
 */
import dayjs from 'dayjs'
import { countBy, groupBy, partition, range, sum, uniqBy } from 'es-toolkit'
import { anyOf, branchHeads, provinceManagers, salesAdministrators } from '@/api/audience'
import {
  allDept,
  getFunnelData,
  getSignAndDeliverSummary,
  queryOrderAndDeliver,
  queryTrendChart,
  trends,
} from '@/api/marketing/briefing'
import { divide } from '@/utils/money'
import { serve } from '@server/core/serve'
import { isInAreaOf, salesUnits } from '@server/marketing/salesOrganisation'
import { dayIn, periodOf, rate, upTo } from './days'
import { deliveriesOf, signingsOf, visitsOf, type Kind } from './facts'
import { scopeOf } from './scope'
import { coverageOf, customersIn, dealsOf, marketOf, ofTargets, trucksIn, type Deal } from './tallies'

export const briefingReaders = anyOf(provinceManagers, branchHeads, salesAdministrators)

// A unit without a parent gets level 2 and a unit below another one level 3.
serve(allDept, briefingReaders, () =>
  salesUnits.all().map(({ id, name, parentId, managerIds }) => ({
    level: parentId ? 3 : 2,
    deptId: id,
    name,
    managerList: managerIds.map(accountId => ({ accountId })),
  })),
)

/** A figure of the briefing, with its shares of the whole: `rate` that of the trucks, `rate2` that of the customers. */
const metric = (part: Deal[], whole = part) => ({
  customerNum: customersIn(part),
  unitsNum: trucksIn(part),
  rate: rate(trucksIn(part), trucksIn(whole)),
  rate2: rate(customersIn(part), customersIn(whole)),
})

/**
 * The order P, A, V is part of the result, since callers take the three figures apart by position.
 * The shares are those of all the given deals.
 */
const byKind = (deals: (Deal & { kind: Kind })[]) =>
  (['P', 'A', 'V'] as const).map(kind =>
    metric(
      deals.filter(one => one.kind === kind),
      deals,
    ),
  )
/**
 * The target customers come first, and callers rely on that. If 3 of 12 trucks went to target
 * customers, the rates are 25 and 75.
 */
const byTarget = (deals: (Deal & { isTarget: boolean })[]) =>
  [true, false].map(wanted => metric(ofTargets(deals, wanted), deals))

serve(getSignAndDeliverSummary, briefingReaders, ({ queryDate, ...units }, call) => {
  const { signed, delivered } = dealsOf(scopeOf(call, units), periodOf(dayIn(queryDate), 'day'))
  // Both the outer order, signed before delivered, and the inner order of byTarget must match
  // these names.
  const [[targetSign, nonTargetSign], [targetDeliver, nonTargetDeliver]] = [signed, delivered].map(byTarget)
  const [[psign, asign, vsign], [pdeliver, adeliver, vdeliver]] = [signed, delivered].map(byKind)
  return {
    sign: metric(signed),
    targetSign,
    nonTargetSign,
    psign,
    asign,
    vsign,
    deliver: metric(delivered),
    targetDeliver,
    nonTargetDeliver,
    pdeliver,
    adeliver,
    vdeliver,
  }
})

serve(queryOrderAndDeliver, briefingReaders, ({ dateStr, ...units }, call) => {
  const sellers = scopeOf(call, units)
  // All three periods end on the day asked about. For 2026-12-17 they start on 2026-12-17,
  // 2026-12-01 and 2026-01-01.
  const [day, month, year] = (['day', 'month', 'year'] as const).map(unit => periodOf(dayIn(dateStr), unit))
  // A signing is a contract that may cover several trucks, so these are added up. A delivery is a
  // single truck, so counting the facts is enough.
  return {
    dayOrderNum: trucksIn(signingsOf(sellers, day)),
    monthOrderNum: trucksIn(signingsOf(sellers, month)),
    yearOrderNum: trucksIn(signingsOf(sellers, year)),
    dayDeliverNum: deliveriesOf(sellers, day).length,
    monthDeliverNum: deliveriesOf(sellers, month).length,
    yearDeliverNum: deliveriesOf(sellers, year).length,
  }
})

/**
 * A customer is covered if he was planned, visited or dealt with in this month. The number of trucks is that of the
 * plans' goals.
 */
serve(getFunnelData, briefingReaders, ({ queryDate, ...units }, call) => {
  const sellers = scopeOf(call, units)
  const day = dayIn(queryDate)
  const month = periodOf(day, 'month')
  const { planned, signed, delivered, lost } = dealsOf(sellers, month)
  // Several sellers may have planned the same customer, so he can have more than one row.
  const plannedFor = groupBy(planned, one => one.customer.id)
  /** The customers of the facts, each once with his planned trucks. */
  const byCustomer = (facts: Pick<Deal, 'customer'>[]) =>
    uniqBy(
      facts.filter(one => one.customer),
      one => one.customer!.id,
    ).map(({ customer }) => {
      // The goals of all his rows are added up. He is a target if anyone among these sellers
      // planned him, even if the fact at hand belongs to another seller.
      const rows = plannedFor[customer!.id] ?? []
      return { customer, trucks: trucksIn(rows), isTarget: rows.length > 0 }
    })
  const visited = byCustomer(visitsOf(sellers, month))
  // Covered includes the visited customers, so the customer share of visited can't exceed 100%.
  const covered = byCustomer([...planned, ...visited, ...signed, ...delivered, ...lost])
  // Planned customers without any of these results in the month make up notSureCustomer.
  const settled = new Set([...signed, ...delivered, ...lost].map(one => one.customer?.id))
  const [current, history] = partition(delivered, one => one.isCurrent)
  // Any type other than this one, also a missing one, counts as not lost to competition.
  const [givenUp, beaten] = partition(lost, one => one.report.lostOrderType !== '竞争丢单')

  // Counts by contract without a lower date limit, so trucks that left before this month are
  // deducted too.
  const shipped = countBy(deliveriesOf(sellers, upTo(day)), truck => truck.contract.id)
  // A contract for 5 trucks with 2 shipped still owes 3. Fully shipped contracts must go, or their
  // customers would still be counted.
  const owed = signed
    .map(one => ({ ...one, trucks: one.trucks - (shipped[one.contract.id] ?? 0) }))
    .filter(one => one.trucks > 0)

  const [
    [target, nonTarget],
    [visitedTarget, visitedNonTarget],
    [signTarget, signNonTarget],
    [deliverTarget, deliverNonTarget],
  ] = [covered, visited, signed, delivered].map(byTarget)
  // The base of both lost rates. With 6 trucks signed, 3 lost to competition and 1 lost otherwise,
  // the rates are 30 and 10.
  const decided = trucksIn([...signed, ...lost])
  // The trucks of covered customers are planned goals. A truck share such as that of signRate can
  // therefore exceed 100: 12 signed against goals of 10 give 120.
  return {
    infoCover: metric(covered),
    target,
    nonTarget,
    visited: metric(visited, covered),
    visitedTarget,
    visitedNonTarget,
    sign: metric(signed),
    signTarget,
    signNonTarget,
    deliver: metric(delivered),
    deliverTarget,
    deliverNonTarget,
    deliverCurrent: metric(current, delivered),
    deliverHistory: metric(history, delivered),
    signedNotDelivered: metric(owed, signed),
    lost: metric(lost),
    notSureCustomer: metric(
      planned.filter(one => !settled.has(one.customer.id)),
      planned,
    ),
    dealedRate: metric(delivered, covered),
    signDeliverRate: metric(current, signed),
    signRate: metric(signed, covered),
    targetAccuracyRate: metric(ofTargets(delivered), planned),
    infoCoverRate: coverageOf(sellers, day, covered),
    marketShare: marketOf(month, isInAreaOf(call.member.id, units)).share,
    competitiveLostRate: rate(trucksIn(beaten), decided),
    nonCompetitiveLostRate: rate(trucksIn(givenUp), decided),
    progress: divide(dayjs(day).date(), dayjs(day).daysInMonth()),
  }
})

serve(queryTrendChart, briefingReaders, ({ dateStr, reqType, ...units }, call) => {
  const sellers = scopeOf(call, units)
  const day = dayIn(dateStr)
  function pointsUpTo(last: string) {
    const deals: (Deal & { day: string })[] = dealsOf(sellers, periodOf(last, 'month'))[
      reqType === trends.signed ? 'signed' : 'delivered'
    ]
    // Days without deals get a point too, so the same index means the same day of the month in
    // both lists.
    const days = range(dayjs(last).date()).map(nth =>
      dayjs(last)
        .date(nth + 1)
        .format('YYYY-MM-DD'),
    )
    const counts = days.map(date => trucksIn(deals.filter(one => one.day === date)))
    return days.map((date, nth) => ({
      dateStr: date,
      count: counts[nth],
      curMonthAccrue: sum(counts.slice(0, nth + 1)),
    }))
  }
  // Day 0 of a month is the last day of the month before: 2026-12-17 leads to 2026-11-30.
  const lastMonthList = pointsUpTo(dayjs(day).date(0).format('YYYY-MM-DD'))
  const lastMonthTotal = lastMonthList.at(-1)!.curMonthAccrue
  // The last month may be shorter. March 31 has no partner in February, so its count is compared
  // with 0 and its running total with February's total.
  const curMonthList = pointsUpTo(day).map((point, nth) => ({
    ...point,
    countDelta: point.count - (lastMonthList[nth]?.count ?? 0),
    accrueDelta: point.curMonthAccrue - (lastMonthList[nth]?.curMonthAccrue ?? lastMonthTotal),
  }))
  // A month up to any day has at least one point, so there is a last one.
  const { curMonthAccrue, accrueDelta } = curMonthList.at(-1)!
  // Taken back from the difference, so the rule for shorter months applies here as well: 20 trucks
  // with a difference of 5 give 15, and a rate of about 33%.
  const lastMonthAccrue = curMonthAccrue - accrueDelta
  const accrueDeltaRate = rate(accrueDelta, lastMonthAccrue)
  return {
    curMonthAccrue,
    lastMonthAccrue,
    accrueDelta,
    accrueDeltaRate,
    lastMonthTotal,
    curMonthList,
    lastMonthList,
  }
})
