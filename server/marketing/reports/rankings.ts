/*
 * Ranks sales representatives by their scores, deals and diligence, for the red and black lists,
 * the briefing and the attendance ranking. The first two share `salesmenOf`, which joins the
 * scores of a day with the deals, attendance and visits of each representative in the caller's
 * scope. The attendance ranking covers a free period and builds its own rows. Facts are read once
 * for all sellers and then picked out per seller, and each list is put in order before `ranked`
 * and `pageOf` see it, so ranks count through all pages.
 */
import dayjs from 'dayjs'
import { orderBy } from 'es-toolkit'
import {
  attendanceRank,
  blackList,
  rankings,
  redList,
  simpleReport,
  totalBlackList,
  totalRedList,
  type BriefingQuery,
} from '@/api/marketing/briefing'
import { weekday } from '@/utils/dates'
import { isWorkDay, today } from '@server/core/clock'
import { pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { isRepresentative, portraitScores, profileScores } from '@server/marketing/scores/records'
import { attendanceOf } from './attendance'
import { briefingReaders } from './briefing'
import { dayIn, periodOf, rate, type Period } from './days'
import { deliveriesOf, visitsOf } from './facts'
import { scopeOf, type Seller } from './scope'
import { countOf, dealsOf, diligenceOf, attendanceFaultOf, ofTargets, ranked, trucksIn } from './tallies'

/**
 * Compares ids and not objects, so facts may carry another object for the same seller.
 */
const factsOf = <Fact extends { seller: Seller }>({ id }: Seller, facts: Fact[]) =>
  facts.filter(one => one.seller.id === id)

/** Reads the attendance and visits of a period once for all sellers, and returns a function that picks one seller's. */
function workBySeller(sellers: Seller[], period: Period) {
  const days = attendanceOf(sellers, period)
  const visits = visitsOf(sellers, period)
  return (seller: Seller) => ({ days: factsOf(seller, days), visits: factsOf(seller, visits) })
}

/** The representatives, the best first. Their attendance and visits are those of the day, or of the month so far. */
function salesmenOf({ queryDate, ...units }: BriefingQuery, call: Call, unit: 'day' | 'month') {
  const sellers = scopeOf(call, units).filter(isRepresentative)
  const day = dayIn(queryDate)
  // Deals are those of the whole month even when `unit` is 'day'. Only attendance and visits
  // follow the unit.
  const deals = dealsOf(sellers, periodOf(day, 'month'))
  const workOf = workBySeller(sellers, periodOf(day, unit))
  // The order of the result is that of `profileScores`, as the steps after it only filter and map.
  // A representative without a profile score for the day doesn't appear.
  return profileScores(day)
    .filter(({ seller }) => sellers.some(one => one.id === seller.id))
    .map(({ seller, total, scores: { resultScore, planScore, processScore } }) => {
      const { days, visits } = workOf(seller)
      const signed = factsOf(seller, deals.signed)
      const delivered = factsOf(seller, deals.delivered)
      const lost = factsOf(seller, deals.lost)
      // The totals cover the month, while `saleNum` and `signNum` keep only the deals of the day
      // itself. Deliveries are counted one by one, signings and losses by their trucks.
      return {
        ...diligenceOf(days, visits),
        accountId: seller.id,
        accountName: seller.name,
        companyName: seller.companyName,
        totalScore: total,
        resultScore,
        planScore,
        processScore,
        saleTotalNum: delivered.length,
        currentDeliverNum: countOf(delivered, one => one.isCurrent),
        signTotalNum: trucksIn(signed),
        targetSignNum: trucksIn(ofTargets(signed)),
        score: rate(ofTargets(visits).length, visits.length),
        targetVisitCount: ofTargets(visits).length,
        totalVisitCount: visits.length,
        saleNum: countOf(delivered, one => one.day === day),
        signNum: trucksIn(signed.filter(one => one.day === day)),
        lostNum: trucksIn(lost),
        targetLostNum: trucksIn(ofTargets(lost)),
        hasLapse: days.some(one => attendanceFaultOf(one) || one.label === '晚出早归'),
      }
    })
}

type Salesman = ReturnType<typeof salesmenOf>[number]

/**
 * Who stands in each list. Those of a day go by deals and attendance. Those of a month go by the grades: from "优秀" up,
 * and below "良好".
 */
const lists: [typeof redList, 'day' | 'month', (all: Salesman[]) => Salesman[]][] = [
  [redList, 'day', all => all.filter(one => one.saleNum || one.signNum || one.earlyLateCount)],
  [blackList, 'day', all => all.filter(one => one.hasLapse).toReversed()],
  [totalRedList, 'month', all => all.filter(one => one.totalScore >= 80)],
  [totalBlackList, 'month', all => all.filter(one => one.totalScore < 65).toReversed()],
]
// Black lists arrive reversed, so rank 1 there is the lowest score. In the monthly lists 80 is
// enough for the red one and 64 falls into the black one, while 65 to 79 appear in neither.
for (const [operation, unit, listed] of lists)
  serve(operation, briefingReaders, (query, call) =>
    pageOf(ranked(listed(salesmenOf(query, call, unit)), ['totalScore']), query),
  )

// Lists all representatives with the work of the month, without the thresholds of the red and
// black lists.
serve(simpleReport, briefingReaders, (query, call) => {
  const day = dayIn(query.queryDate)
  return {
    isWorkDay: isWorkDay(day) ? '工作日' : '休息日',
    week: `星期${weekday(day)}`,
    detailList: pageOf(ranked(salesmenOf(query, call, 'month'), ['totalScore']), query),
  }
})

serve(
  attendanceRank,
  briefingReaders,
  ({ startDateStr, endDateStr, orderType, companyId, provinceId, ...page }, call) => {
    const period = { from: dayIn(startDateStr), to: dayIn(endDateStr) }
    // Counts full years: 2021-01-01 to 2023-12-31 gives 2 and passes, one day more gives 3 and is
    // refused.
    refuseUnless(dayjs(period.to).diff(period.from, 'year') < 3, '时间范围不能超过三年')
    const people = scopeOf(call, { companyId, deptId: provinceId }).filter(isRepresentative)
    // A period that ends before it starts passes the check above, as its difference isn't
    // positive. It gets an empty list here.
    const sellers = period.from <= period.to ? people : []
    const workOf = workBySeller(sellers, period)
    const delivered = deliveriesOf(sellers, period)
    // The diligence score is the one at the end of the period, or today's if the period ends
    // later, and 0 if there is none.
    const rows = sellers.map(seller => {
      const { days, visits } = workOf(seller)
      return {
        ...diligenceOf(days, visits),
        id: seller.id,
        accountName: seller.name,
        companyName: seller.companyName,
        saleNum: factsOf(seller, delivered).length,
        diligenceScore:
          portraitScores(seller.id, period.to < today() ? period.to : today())?.diligenceScore ?? 0,
      }
    })
    const [first, second] = ['diligenceScore', 'saleNum'] as const
    // The order type decides which key leads, and the other breaks ties. Both run from high to
    // low, and ranking uses the same keys as sorting.
    const keys = orderType === rankings.diligence ? [first, second] : [second, first]
    return pageOf(ranked(orderBy(rows, keys, ['desc']), keys), page)
  },
)
