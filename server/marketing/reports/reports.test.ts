/*
 * Calls the report endpoints as the administrator, a branch head or a salesperson, and compares
 * their totals, charts, tables and lists with each other or with the records behind them. Each
 * test starts at the same moment of a fixed clock, and some move it to reach a holiday, a month's
 * start or an early hour. Several tests insert or update records in the shared stores to set up a
 * rare case, and they do so before they call the endpoint that has to show it.
 */
import { sumBy } from 'es-toolkit'
import { beforeEach, expect, test } from 'vitest'
import { getSignAndDeliverSummary } from '@/api/marketing/briefing'
import * as market from '@/api/marketing/marketShare'
import * as api from '@/api/marketing/nationalReports'
import { querySaleAnalysisTrend } from '@/api/marketing/salesAnalysis'
import { cast, type Actor } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { salesCast } from '@server/marketing/cast'
import { contracts, quantityOf } from '@server/marketing/contracts/contracts'
import { contractOf, ordersOf, saleOrders, shipOrder } from '@server/marketing/contracts/orders'
import { clockIns } from '@server/marketing/dailyWork'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesPlans } from '@server/marketing/salesPlans'
import { salesVisits } from '@server/marketing/salesVisits'
import { isCompleted } from '@server/marketing/visits/visits'
import { person, refused } from '@server/testing'
import { attendanceOf, workLabelOf } from './attendance'
import { dayIn, rate } from './days'
import { amountOf, paymentsOn } from './payments'
import { readReport } from './randomWork'
import type { Seller } from './scope'

/**
 * Each of the three sends requests as one account, so the same endpoint can be asked with
 * different rights: the administrator reads everything asked here, the other two only their part.
 */
const [admin, wang, chen] = [salesCast.administrator, cast.branchHead, cast.salesperson].map(person)

// A Wednesday morning, after work has begun. A test that needs another moment sets the clock again
// before its first request.
beforeEach(() => setClock('2026-12-16 10:00'))

test.each(['2026-12-16 10:00:00', '2026-09-22'])('each figure of %s equals its list', async queryDate => {
  const report = await readReport(queryDate)
  // The smallest of the three has to be above 0, so none of these figures can agree with its list
  // just because both are empty.
  expect(Math.min(report.monthRepayment, report.monthTargetCarNum, report.monthFinishCarNum)).toBeGreaterThan(
    0,
  )
  // The number drops the leading zero as the report does: "2026-09-22" gives "09", then 9, then
  // "9月".
  expect(report.monthScoreList.at(-1)!.date).toBe(`${Number(queryDate.slice(5, 7))}月`)

  const goldP = await admin(api.queryCustomerTotal, { queryDate, customerType: '6' })
  expect(goldP.list.total).toBe(report.customerLevelList[1].P)
  expect(goldP.list.list[0].customerLevel).toBe('P金')
})

test('a contract owes money unless all its trucks are ordered and paid in full', async () => {
  // Counts paid orders against the trucks of the contract, not against its orders. A contract for
  // 3 trucks with 2 orders, both paid, still owes, since 2 is less than 3.
  const unpaid = contracts.all(
    one =>
      Boolean(one.signDate) && ordersOf(one).filter(order => order.payStatus === 40).length < quantityOf(one),
  )
  // A contract can have several open payments, so both sides are compared as sets of contract ids.
  const owing = paymentsOn('2026-12-16').open.map(one => one.contractId)
  expect(new Set(owing)).toEqual(new Set(unpaid.map(one => one.id)))
  for (const type of [1, 2, 3])
    expect((await admin(api.queryReturnPaymentDetail, { type })).totalNum).toBeGreaterThan(0)
})

test('the payment that is overdue longest stands first', async () => {
  const { list } = await admin(api.queryReturnPaymentDetail, { queryDate: '2026-12-16', type: 3 })
  const days = list.list.map(one => one.overdueDay!)
  // With equal days in all rows, any order would pass the next check.
  expect(new Set(days).size).toBeGreaterThan(1)
  // `toSorted` leaves `days` alone. An in-place sort would compare the list with itself.
  expect(days).toEqual(days.toSorted((a, b) => b - a))
})

test('the totals of the payments are those of their lists', async () => {
  const { open, collected } = paymentsOn('2026-12-16')
  // Taken from the collected payments, so that the total of this day has at least one payment to
  // add up.
  const queryDate = collected[0].paidDay!
  const listed = async (type: number) =>
    (await admin(api.queryReturnPaymentDetail, { queryDate: '2026-12-16', type })).totalMoney
  const ask = (day: string) => admin(api.queryReturnPaymentTotal, { queryDate: day })
  // Type 1 lists what was collected in the month and type 2 what falls due in it. The amount
  // outstanding is compared with the open payments themselves.
  expect(await ask('2026-12-16')).toMatchObject({
    monthReturnPaymentAmount: await listed(1),
    monthExpireAmount: await listed(2),
    totalOutAmount: amountOf(open),
  })
  expect((await ask(queryDate)).todayReturnPaymentAmount).toBe(
    amountOf(collected.filter(one => one.paidDay === queryDate)),
  )
})

test("a month's target holds nothing that was paid before it", async () => {
  // Early in the month, much of what falls due in it may have been paid in November. The request
  // names no day, so the clock has to move first.
  setClock('2026-12-03 10:00')
  const totals = await admin(api.queryReturnPaymentTotal, {})
  const { monthTargetReturnPaymentAmount, monthReturnPaymentAmount, totalOutAmount } = totals
  // Whatever counts towards the target was either collected this month or is still open. Money
  // paid earlier would push the target above this sum.
  expect(monthTargetReturnPaymentAmount).toBeLessThanOrEqual(monthReturnPaymentAmount + totalOutAmount)
})

test('the two slices of a pie make up 100%, also of 16 visits', async () => {
  // A completed visit serves as the template. Its id is left out, so that the copies don't share
  // it.
  const { id: _, ...visit } = salesVisits.visits.find(one => isCompleted(one) && Boolean(one.beginTime))!
  // One visit of 16 reaches its goal, which is 6.25%. Rounded separately, the slices would be 6.3
  // and 93.8, together 100.1, so the second has to be 100 - 6.3 = 93.7. The figures rely on these
  // 16 being the visits of that day.
  for (const flag of [1, ...Array<number>(15).fill(0)])
    salesVisits.visits.insert({
      ...visit,
      beginTime: '2025-06-01 09:00:00',
      goalList: [{ goal: '了解需求', flag }],
    })
  const pies = await admin(api.queryVisitDetail, { queryDate: '2025-06-01' })
  expect(pies).toMatchObject({ haveGoalRatio: 6.3, noGoalRatio: 93.7 })
})

test("each work label's bar equals its table, and the heading stands for all", async () => {
  const { workLabelList } = await admin(api.queryVisitDetail, { queryDate: '2026-12-15' })
  // Reads `total`, not the length of the list, since the table comes in pages.
  const count = async (label: string) =>
    (await admin(api.queryWorkLabelTable, { queryDate: '2026-12-15', label })).total
  for (const { workLabel, workLabelNum } of workLabelList) expect(await count(workLabel)).toBe(workLabelNum)
  // The column's heading is sent as a label too, and then stands for every row that has a label.
  expect(await count('工作标签')).toBe(sumBy(workLabelList, one => one.workLabelNum))
})

test('the trend has its seven work days after the holidays, too', async () => {
  // The year is only five days old, so most of the seven work days lie in the year before.
  setClock('2027-01-05 10:00')
  const { dayScoreList } = await admin(api.queryVisitDetail, { queryDate: '2027-01-05' })
  // Each day has a score for the country and one for each branch. Keeping the country's leaves one
  // entry a day.
  const days = dayScoreList.filter(one => one.deptName === api.nationalAverage).map(one => one.date.slice(5))
  // The gaps are the weekend of 26 December, New Year's Day and the weekend after it.
  expect(days).toEqual(['12-25', '12-28', '12-29', '12-30', '12-31', '01-04', '01-05'])
})

test('in December, the month 1 is next January and no later one', async () => {
  const { id, rows } = salesPlans.plans.find(
    one => one.memberId === cast.salesperson.memberId && one.month === '2026-12',
  )!
  // Both rows fall in a January, so a filter that looked at the number of the month alone would
  // find two.
  const wishes = ['2027-01', '2028-01'].map((buyMonth, nth) => ({ ...rows[nth], buyMonth }))
  salesPlans.plans.update(id, { rows: wishes })
  const { detailList } = await admin(api.queryTargetCustomersAndPlan, { buyMonth: 1, keyword: '陈立' })
  expect(detailList.list.map(one => one.buyMonth)).toEqual(['2027-01'])
})

// A Sunday and a public holiday in the middle of a week.
test.each(['2026-12-13', '2026-10-01'])(
  'the free day %s has no absentees, and rates of 0',
  async queryDate => {
    expect(await admin(api.querySkipOffList, { queryDate })).toEqual([])
    // With no expected work day, the share of failed attendance has to be 0 as well, not the 100
    // that is left over from 0.
    expect(await admin(api.queryVisitDetail, { queryDate })).toMatchObject({
      isWorkDay: 0,
      attendanceFileRatio: 0,
    })
  },
)

test('nobody is absent before the working day, nor is a weekend held against a branch', async () => {
  // One minute before 08:00, the latest start that isn't late.
  setClock('2026-12-16 07:59')
  expect(await admin(api.querySkipOffList, { queryDate: '2026-12-16' })).toEqual([])
  const { companyDailyList } = await admin(api.queryNationalReport, { queryDate: '2026-12-13' })
  const { haveGoalRatio, haveHarvestRatio } = await admin(api.queryVisitDetail, { queryDate: '2026-12-13' })
  // Both national ratios weigh the branches by their visits, so the best branch can't lie below
  // their mean. If the free day counted as an attendance of 0, goals of 90 and harvests of 60
  // would score 50 instead of 75.
  expect(Math.max(...companyDailyList.map(one => one.visitScore))).toBeGreaterThanOrEqual(
    (haveGoalRatio + haveHarvestRatio) / 2,
  )
})

test('all trucks of a delivery to a V customer are a reversal, though the first makes him an A', async () => {
  // The test relies on the first two waiting orders belonging to one contract, as the row expected
  // below has that contract's number and both trucks.
  const orders = saleOrders.all(one => one.status === '待发货').slice(0, 2)
  const { customerId, contractNumber, buyer } = contractOf(orders[0])
  salesMarket.customers.update(customerId, { type: 12 })
  // The arrow function keeps the index that `forEach` passes from reaching `shipOrder` as a second
  // argument.
  orders.forEach(order => shipOrder(order))
  const { list } = await admin(api.queryNewCustomerSale, {
    type: 3,
    keyword: buyer,
    customerType: '2,5,8,11,14',
  })
  // Judged after the first truck had left, the second would be a repeat purchase, and this row
  // would show 1.
  expect(list.list).toMatchObject([{ contractNumber, saleNum: 2 }])
})

// The limits themselves are still standard: 08:00:00 is not late but 08:00:01 is, and 17:30:00 is
// not early but 17:29:59 is. A day without a last clock-in stays standard, however early it began.
test.each([
  ['08:00:00', '17:30:00', '标准'],
  ['07:30:00', '18:30:00', '早出晚归'],
  ['07:50:00', '17:29:59', '早出早归'],
  ['08:00:01', '17:30:00', '晚出晚归'],
  ['09:00:00', '16:00:00', '晚出早归'],
  ['07:20:00', undefined, '标准'],
])('a day from %s to %s is %s', (first, last, label) => expect(workLabelOf(first, last)).toBe(label))

test('reads a day, a time or a month, and refuses anything else', async () => {
  const days = ['', '2026-03-05 08:00:00', '2026-12', '2026-02'].map(dayIn)
  // Nothing and the current month both mean today, a time is cut off, and a past month means its
  // last day.
  expect(days).toEqual(['2026-12-16', '2026-03-05', '2026-12-16', '2026-02-28'])
  for (const queryDate of ['2026-02-30', '昨天', '2026-13'])
    await refused(admin(api.queryNationalReport, { queryDate }), '日期不正确')
})

test("the market's table, chart and list count the same trucks", async () => {
  const query = { year: 2026, companyId: 301, fuelType: '新能源' }
  const { summary, tableSummary, tableDataList } = await wang(market.getCrawStatistics, query)
  // The first row adds up the places that follow it.
  const [all, ...places] = tableDataList
  const [own] = all.enterpriseList
  // The page is large so that the list holds all rows. With a smaller one the sums below would
  // differ.
  const { list } = await wang(market.getCrawList, { ...query, pageNum: 1, pageSize: 1000 })
  const points = await wang(market.getCrawStatisticsDiagram, query)
  expect(places.map(one => one.company).sort()).toEqual(['江苏省', '浙江省'])
  const total = sumBy(list, one => one.total)
  expect([all.total, sumBy(places, one => one.total)]).toEqual([total, total])
  expect(sumBy(points, one => one.enterpriseList[0].total)).toBe(own.total)
  expect(list.map(one => one.fuelType)).not.toContain('柴油')

  const { other3 } = summary!
  // A positive delta means that our own trucks outnumber those of the other maker.
  expect(other3.map(one => one.delta)).toEqual(other3.map(one => own.total - one.total))
  // Without the branch the same query covers the country, whose total is the base of `topRate`.
  const country = await admin(market.getCrawStatistics, { ...query, companyId: undefined })
  expect(tableSummary!.topRate).toBe(rate(total, country.tableDataList[0].total))
})

test("the makers' share is one of the place that the page names, though its reader sees only a part", async () => {
  const ask = async (actor: Actor, region: { companyId?: number; deptId?: number } = {}) => {
    const { tableSummary, tableDataList } = await person(actor)(market.getCrawStatistics, {
      year: 2026,
      ...region,
    })
    const [{ total, enterpriseList }] = tableDataList
    return { made: sumBy(enterpriseList, one => one.total), total, share: tableSummary!.topEnterpriseRate }
  }
  const country = await ask(salesCast.administrator)
  const twoBranches = await ask(salesCast.twoBranchesHead)
  // No region was chosen, so the base is the country's total and not that of the two branches,
  // although the trucks counted are only theirs.
  expect(twoBranches.share).toBe(rate(twoBranches.made, country.total))

  const region = { companyId: 301, deptId: 302 }
  const ownCities = await ask(cast.salesperson, region)
  // Here the page names a region. The salesperson's trucks come from his own cities, while the
  // base is the whole region, as the province manager reads it.
  expect(ownCities.share).toBe(rate(ownCities.made, (await ask(cast.provinceManager, region)).total))
})

test('the market is read within the own part, and by its range before its year', async () => {
  const page = { year: 2026, pageNum: 1, pageSize: 1000 }
  const { list } = await chen(market.getCrawList, page)
  expect(list.map(one => one.city)).toContain('杭州市')
  expect(list.map(one => one.city)).not.toContain('绍兴市')
  // A branch, a region and a city outside his part are each refused, rather than answered with an
  // empty list.
  for (const foreign of [{ companyId: 304 }, { deptId: 303 }, { cityCode: '3306' }])
    await refused(chen(market.getCrawList, { ...page, ...foreign }), '无权查看该区域的数据')

  const dates = async (startDate: string, endDate: string) =>
    (await admin(market.getCrawList, { ...page, startDate, endDate })).list.map(one => one.date)
  // The range lies in 2025 although the page asks for 2026, so the range wins. The set with one
  // day also fails on an empty list.
  expect(new Set(await dates('2025-12-20', '2025-12-20'))).toEqual(new Set(['2025-12-20']))
  // A range that ends before it starts finds nothing and is no error.
  expect(await dates('2026-06-02', '2026-06-01')).toEqual([])
})

test('a truck stands everywhere under what its buyer was before it', async () => {
  const trucks = (await admin(api.queryCustomerSaleList, { pageSize: 1000 })).list.list
  const kinds = async (type: number) =>
    (await admin(api.queryNewCustomerSale, { type, pageSize: 1000 })).list.list.map(
      one => one.customerLevel[0],
    )
  const [bought, again, turned] = [await kinds(1), await kinds(2), await kinds(3)]
  // `new Set('P')` holds the one letter, so each list must be non-empty and of a single kind.
  expect([new Set(bought), new Set(again), new Set(turned)]).toEqual([
    new Set('P'),
    new Set('A'),
    new Set('V'),
  ])
  const summary = await admin(getSignAndDeliverSummary, { queryDate: '2026-12-16' })
  const trend = await admin(querySaleAnalysisTrend, {
    queryDate: '2026-12-16',
    sceneType: '0',
    trendType: '2',
    trendEndTime: '2026-12',
  })
  for (const [kind, cards] of Object.entries({ P: bought, A: again, V: turned }))
    expect(trucks.filter(one => one.customerLevel.startsWith(kind))).toHaveLength(cards.length)
  // Without a start, the trend begins with the period that holds its end. That end is 16 December,
  // because the chosen day lies in the last month.
  expect(sumBy(trend, one => one.saleNum)).toBe(sumBy(trucks, one => one.saleNum!))
  expect(summary.deliver!.unitsNum).toBe(
    summary.pdeliver!.unitsNum! + summary.adeliver!.unitsNum! + summary.vdeliver!.unitsNum!,
  )
})

test("a customer without an owner stays in the book of its branch, and is nobody's", async () => {
  const { id, name } = salesMarket.customers.find(
    one => one.accountId === cast.salesperson.memberId && one.customerStatus === 2,
  )!
  // A function, because the same question is asked before and after the update.
  const ask = async () => (await admin(api.queryCustomerTotal, { companyId: 301, keyword: name })).list.list
  expect(await ask()).toMatchObject([{ accountName: '陈立' }])
  // Only the status changes and `accountId` is left as it was, so the status alone has to take the
  // customer from his owner.
  salesMarket.customers.update(id, { customerStatus: 1 })
  expect(await ask()).toMatchObject([{ accountName: '', companyName: expect.stringContaining('分公司') }])
  expect((await admin(api.queryCustomerTotal, { companyId: 304, keyword: name })).list.total).toBe(0)
})

test('nobody has gone home early while the day goes on', async () => {
  const { memberId } = cast.engineer
  const attendance = () =>
    attendanceOf([{ id: memberId } as Seller], { from: '2026-12-16', to: '2026-12-16' })[0]
  // Copies an existing record for its other fields and replaces the person and the time.
  const clockIn = (time: string) =>
    clockIns.insert({ ...clockIns.all()[0], memberId, clockTime: `2026-12-16 ${time}` })
  clockIn('07:50:00')
  clockIn('09:40:00')
  // At 10:00 the clock-in of 09:40 can't yet be told from a departure, so the day has no end and
  // still qualifies.
  expect(attendance()).toMatchObject({ isQualified: true, last: undefined })
  setClock('2026-12-17 08:00')
  // Once the day is over, 09:40 is its end, and less than two hours of work don't qualify.
  expect(attendance()).toMatchObject({ isQualified: false, last: '09:40:00' })
})
