/*
 * Compares the figures that the briefing and the sales analysis give for the same facts, mostly
 * with each other instead of with fixed numbers. A test takes on a person with a role, sends
 * requests as that person, and checks that totals, breakdowns and ranks fit together. The clock
 * stands at the same moment before each test, and the requests name their days themselves. Two
 * tests also change stored records between two requests, so the second answer must follow the
 * change.
 */
import { sum, sumBy } from 'es-toolkit'
import { beforeEach, expect, test } from 'vitest'
import { customerStatuses } from '@/api/customerBook'
import {
  attendanceRank,
  getFunnelData,
  queryOrderAndDeliver,
  queryTrendChart,
  simpleReport,
} from '@/api/marketing/briefing'
import {
  querySaleAnalysisCustomer,
  querySaleAnalysisDetail,
  querySaleAnalysisStatistic,
  querySaleAnalysisTrend,
} from '@/api/marketing/salesAnalysis'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { salesCast } from '@server/marketing/cast'
import { scoreRecords } from '@server/marketing/scores/records'
import { salesMarket } from '@server/marketing/salesCustomers'
import { unitOf } from '@server/marketing/salesOrganisation'
import { person, refused } from '@server/testing'
import { customersOf } from './facts'
import { allSellers, worksIn } from './scope'

// This is a day after queryDate, so the day asked about is over while its month still runs.
beforeEach(() => setClock('2026-12-18 10:00'))

const queryDate = '2026-12-17'
/**
 * The tests that add up or rank a list need all of its rows on one page. A list of more than 100
 * rows would make their sums too small.
 */
const all = { pageNum: 1, pageSize: 100 }

test("the month's delivered trucks are the same on every page", async () => {
  const ask = person(salesCast.administrator)
  const { monthDeliverNum } = await ask(queryOrderAndDeliver, { dateStr: queryDate })
  const trend = await ask(querySaleAnalysisTrend, {
    queryDate,
    sceneType: '0',
    trendType: '1',
    trendStartTime: '2026-12-01',
    trendEndTime: queryDate,
  })
  const { detailList } = await ask(simpleReport, { queryDate, ...all })
  // Five requests reach the same number in different ways: a funnel figure, a running total, a
  // statistic, and two sums over rows.
  const figures = [
    (await ask(getFunnelData, { queryDate })).deliver!.unitsNum,
    (await ask(queryTrendChart, { dateStr: queryDate, reqType: 2 })).curMonthAccrue,
    (await ask(querySaleAnalysisStatistic, { queryDate, statisticType: '3' })).monthSale,
    sumBy(trend, row => row.saleNum),
    sumBy(detailList!.list!, row => row.saleTotalNum!),
  ]
  // Without this check, zeros everywhere would pass as agreement.
  expect(monthDeliverNum).toBeGreaterThan(0)
  // The expected list repeats the one number for each figure, so a failure shows which request
  // differs.
  expect(figures).toEqual(figures.map(() => monthDeliverNum))
})

test.each(['1', '2', '3'] as const)(
  "breakdown %s counts each of the year's trucks once, in the country and in each branch",
  async detailType => {
    const ask = person(salesCast.administrator)
    const rowsOf = (companyId?: number) => ask(querySaleAnalysisDetail, { queryDate, detailType, companyId })
    const total = (rows: Awaited<ReturnType<typeof rowsOf>>) =>
      sum(rows.flatMap(row => row.saleList.map(cell => cell.columnValue)))
    // Without a company the rows are the branches, and their rowId serves as the companyId of the
    // next request.
    const country = await rowsOf()
    expect(total(country)).toBe(
      (await ask(querySaleAnalysisStatistic, { queryDate, statisticType: '3' })).yearSale,
    )
    // The branch's single row goes through the same sum as the rows of its own breakdown, so a
    // truck lost or counted twice on the way down shows up.
    for (const branch of country) expect(total(await rowsOf(branch.rowId))).toBe(total([branch]))
  },
)

test('several regions or scenes count what each of them does', async () => {
  const count = async (deptId: string, sceneType: string) =>
    (await person(salesCast.administrator)(querySaleAnalysisCustomer, { queryDate, deptId, sceneType }))
      .totalCustomer!
  // The three parts don't overlap: region 302 in each scene, then region 303 in both. With parts
  // of 5, 3 and 4 customers, the combined request must give 12.
  const parts = [await count('302', '1'), await count('302', '2'), await count('303', '1,2')]
  // A part of 0 would prove nothing, since a request that ignored it would still give the right
  // sum.
  expect(parts).not.toContain(0)
  expect(await count('302,303', '1,2')).toBe(sum(parts))
})

test('each customer has bought or not, and has one grade', async () => {
  const ask = person(salesCast.administrator)
  const figures = await ask(querySaleAnalysisCustomer, { queryDate, sceneType: '0' })
  const { totalCustomer, saleCustomer, noSaleCustomer, ...others } = figures
  // What is left after the three totals may hold other fields too, so the grades are picked by
  // names such as type1.
  const grades = Object.entries(others).filter(([field]) => /^type\d/.test(field))
  expect(saleCustomer).toBeGreaterThan(0)
  expect(saleCustomer! + noSaleCustomer!).toBe(totalCustomer)
  expect(sumBy(grades, ([, count]) => Number(count))).toBe(totalCustomer)
})

test('a manager ranks his own people only, and nobody in a range that ends before it starts', async () => {
  const rank = (changes: object) =>
    person(cast.provinceManager)(attendanceRank, {
      startDateStr: '2026-12-01',
      endDateStr: queryDate,
      orderType: '2',
      ...all,
      ...changes,
    })
  // The manager sends no unit here, so the list must be limited by his role alone.
  const trucks = (await rank({})).list!.map(row => row.saleNum!)
  expect(trucks).toHaveLength(unitOf(cast.provinceManager.memberId)!.memberIds.length)
  // The sorted copy must equal the list itself, which proves the falling order without knowing the
  // numbers.
  expect(trucks).toEqual(trucks.toSorted((a, b) => b - a))
  // The range runs from the 18th to the 17th. It must give no rows at all, not rows of zeros.
  expect((await rank({ startDateStr: '2026-12-18' })).total).toBe(0)
  await refused(rank({ provinceId: 303 }), 403)
})

// November is long over by the test's clock, so a trend that took the whole month would also count
// the trucks after the 10th.
test("a month's trend ends with the page's day", async () => {
  const ask = person(salesCast.administrator)
  const [day, month] = ['2026-11-10', '2026-11']
  const trend = await ask(querySaleAnalysisTrend, {
    queryDate: `${day} 00:00:00`,
    sceneType: '0',
    trendType: '2',
    trendStartTime: month,
    trendEndTime: month,
  })
  // The trend got the day with a time and this request gets it without one. Both forms must mean
  // the same day.
  const { monthSale } = await ask(querySaleAnalysisStatistic, { queryDate: day, statisticType: '3' })
  expect(sumBy(trend, row => row.saleNum)).toBe(monthSale)
})

test('equal scores share a place in the briefing, as they do in the profiles', async () => {
  const ask = person(cast.provinceManager)
  const listed = async () => (await ask(simpleReport, { queryDate, ...all })).detailList!.list!
  const [, second, third] = await listed()
  // Giving the third seller the months of the second makes a tie, and the list is then asked for
  // again.
  scoreRecords.update(third.accountId!, { months: scoreRecords.get(second.accountId!)!.months })
  const rows = await listed()
  const scores = rows.map(row => row.totalScore!)
  expect(scores[1]).toBe(scores[2])
  // indexOf finds the first row with a score, so tied rows share its place and the next one skips
  // ahead: scores 90, 80, 80, 70 give the ranks 1, 2, 2, 4.
  expect(rows.map(row => row.rank)).toEqual(scores.map(score => 1 + scores.indexOf(score)))
})

test('the share of visited customers stays within 100%, also when one of them has left the book', async () => {
  const [ask, keyAccounts] = [person(salesCast.administrator), 308]
  const share = async () => (await ask(getFunnelData, { queryDate, companyId: keyAccounts })).infoCoverRate
  expect(await share()).toBe(100)
  const { id } = customersOf(allSellers().filter(worksIn(keyAccounts)), queryDate)[0].customer
  // The customer's visits and deals stay on record while the book shrinks. If 10 covered customers
  // were simply divided by the 9 left in the book, the share would be 111%.
  salesMarket.customers.update(id, { customerStatus: customerStatuses.unowned })
  expect(await share()).toBe(100)
})
