/*
 * Checks the points and rates in a seller's portrait, and the lists of people with too few hours
 * in the daily report, by calling the API as members of the demo cast. `person(someone)` gives a
 * function that runs an operation in that member's name, and `refused` expects such a call to fail
 * with a status or a message. Some tests compare figures within one answer or between operations.
 * Others read a count, change stored visits, customers or clock-ins and read it again, so the
 * first reading has to come before the change.
 */
import { beforeEach, expect, test } from 'vitest'
import { attendanceRank } from '@/api/marketing/briefing'
import {
  companyProvenceAccountList,
  quadrantPersonalDate,
  quadrantPersonalV4,
  queryDailyReport,
  targetCustomerDeliverAchieveDate,
} from '@/api/marketing/scores'
import { plus, sumOf, times } from '@/utils/money'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { salesCast } from '@server/marketing/cast'
import { clockIns } from '@server/marketing/dailyWork'
import { rate } from '@server/marketing/reports/days'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesVisits } from '@server/marketing/salesVisits'
import { dayOf, isCompleted, type Visit } from '@server/marketing/visits/visits'
import { person, refused } from '@server/testing'

// Tests that move the clock do so in their own body, and the next one starts from here again. The
// day asked about below is the day before, so it is already over.
beforeEach(() => setClock('2026-12-18 10:00'))

const [dateStr, accountId] = ['2026-12-17', cast.salesperson.memberId]

test.each([
  ['a representative', cast.salesperson, false, false],
  ['a province manager', cast.provinceManager, true, false],
  ['the head of a branch', cast.branchHead, false, true],
])('the total of %s is what his formula gives', async (_, who, deptManagerFlag, companyViceManagerFlag) => {
  const profile = await person(cast.branchHead)(quadrantPersonalV4, { dateStr, accountId: who.memberId })
  const scores = profile!.personalData!
  const own = plus(scores.resultScore, scores.planScore, scores.processScore)
  const team = plus(scores.resultDeptAvgScore, scores.planDeptAvgScore, scores.processDeptAvgScore)
  expect(scores).toMatchObject({ deptManagerFlag, companyViceManagerFlag })
  // With points near zero, the weighted total and the plain one would hardly differ, and the next
  // check would prove little.
  expect(own).toBeGreaterThan(45)
  // A department manager gets 80% of his own points and 20% of his team's average: 60 own and 50
  // team points give 48 + 10 = 58. The head of a branch has a flag too, but keeps his own sum.
  expect(profile!.scoreAndRank!.processAndPlanAndResultScore).toBe(
    deptManagerFlag ? plus(times(own, 0.8), times(team, 0.2)) : own,
  )
})

test("a profile's rates follow from its counts", async () => {
  const profile = await person(cast.salesperson)(quadrantPersonalV4, { dateStr, accountId })
  const data = profile!.personalData! as Record<string, number>
  expect(data.visitWriteValidGoalCount + data.visitWriteValidNotGoalCount).toBe(data.totalVisitCount)
  for (const [field, part, whole] of [
    ['visitTargetCustomerCoverageRate', 'visitTargetCustomerCount', 'targetCustomerCount'],
    ['targetCustomerEnergyRate', 'targetCustomerVisitCount', 'totalVisitCount'],
    [
      'targetCustomerVisitCountArchiveProgressRate',
      'targetCustomerVisitCountArchiveProgress',
      'targetCustomerVisitCountArchivePlanCount',
    ],
  ]) {
    // A part of 0 would make the rate 0 whatever the whole is, so the comparison below needs a
    // real count.
    expect(data[part]).toBeGreaterThan(0)
    expect(data[field]).toBe(rate(data[part], data[whole]))
  }
})

/**
 * The sentence has 13 characters, so this text has 78. The cases put it into different fields, and
 * each must raise the same count.
 */
const long = '客户确认了明年的更新计划。'.repeat(6)
test.each([
  ['the talk alone, of a visit that a replacement card has ended', { visitContent: long }],
  ['the summary of a call for the hotline', { visitedRemarkMap: { visitedRemark: long } }],
  ['a summary in parts', { visitContent: '回访', visitedRemarkMap: { productProblem: long, other: '' } }],
])('what was written about a visit counts: %s', async (_, written) => {
  const countWritten = async () => {
    const profile = await person(cast.salesperson)(quadrantPersonalV4, { dateStr, accountId })
    return Number(profile!.personalData!.visitWriteCompleteCount1)
  }
  const before = await countWritten()
  const { id } = salesVisits.visits.find(
    one => one.memberId === accountId && isCompleted(one) && dayOf(one).startsWith('2026-12'),
  )!
  // The old summary is taken away first, so that just the fields of this case can make the visit
  // count. The total rises by exactly one only if the visit did not count before.
  salesVisits.visits.update(id, { visitedRemark: undefined, ...written } as Partial<Visit>)
  expect(await countWritten()).toBe(before + 1)
})

test('a visit to a decision maker still counts once his name has been corrected', async () => {
  const counts = async () => {
    const { personalData } = (await person(cast.salesperson)(quadrantPersonalV4, { dateStr, accountId }))!
    return [personalData!.visitDecisionTypeCount1, personalData!.visitDecisionTypeCount2]
  }
  const before = await counts()
  // Two zeros would stay equal after any change, and the test would pass without a single visit to
  // a decision maker.
  expect(before).not.toEqual([0, 0])
  // The visits behind the counts may belong to any customer of this seller, so the contacts of
  // each one are renamed. A count that looked contacts up by their present name would drop here.
  for (const { id, contactInfos } of salesMarket.customers.where('accountId', accountId))
    salesMarket.customers.update(id, {
      contactInfos: contactInfos?.map(one => ({ ...one, name: `${one.name}（新）` })),
    })
  expect(await counts()).toEqual(before)
})

test("a portrait's points add up, and are those of the score details and the attendance ranking", async () => {
  const manager = person(cast.provinceManager)
  const scores = (await manager(quadrantPersonalDate, { dateStr, accountId }))!.personalData!
  // `toBe` wants exact equality, which a bare + on fractions can miss, as 0.1 + 0.2 does. The sums
  // therefore go through the money helpers.
  expect(plus(scores.validVisitTimeScore, scores.workTagCountScore)).toBe(scores.diligenceScore)
  expect(
    plus(scores.resultScore, scores.diligenceScore, scores.targetAndPlanScore, scores.visitAndProcessScore),
  ).toBe(scores.processAndResultScore)

  const { dataList } = await manager(targetCustomerDeliverAchieveDate, { dateStr, accountId })
  expect(sumOf(dataList!, row => row.score)).toBe(scores.targetCustomerDeliverAchieveScore)

  // The ranking is asked from the first of the month to the day of the portrait. Equal points mean
  // that the portrait for one day covers the month up to that day.
  const { list } = await manager(attendanceRank, {
    startDateStr: '2026-12-01',
    endDateStr: dateStr,
    orderType: '1',
    pageNum: 1,
    pageSize: 10,
  })
  expect(list!.find(row => row.id === accountId)!.diligenceScore).toBe(scores.diligenceScore)
})

test.each([quadrantPersonalV4, quadrantPersonalDate, targetCustomerDeliverAchieveDate])(
  '$path is for the person and his managers, on a readable day',
  async operation => {
    // The operations answer with different types, but take the same day and account. Since each
    // call here is refused, the type of the answer doesn't matter.
    const ask = operation as typeof quadrantPersonalV4
    for (const stranger of [cast.secondSalesperson, cast.jiangsuManager])
      await refused(person(stranger)(ask, { dateStr, accountId }), 403)
    // The text has the form of a date, but February has no 30th. Even the person himself is
    // refused, so the day is checked apart from the right to read.
    await refused(person(cast.salesperson)(ask, { dateStr: '2026-02-30', accountId }), '日期不正确')
  },
)

test('nobody has missed a day that still goes on', async () => {
  const missed = async (day: string) =>
    (await person(cast.salesperson)(queryDailyReport, { dateStr: day })).dailySkipWorkOneDay
  await missed(dateStr) // makes the demo clock-ins, up to the present time
  // The clock may move only after the call above. Made at this later time, the demo clock-ins
  // could reach into the 21st, and nobody would have missed it.
  setClock('2026-12-22 07:00')
  expect(await missed('2026-12-21')).toContainEqual({ name: '陈立' })
  expect(await missed('2026-12-22')).toEqual([])
})

// The borders lie at four and eight hours. 8:00 to 11:58 is 3:58 and half a day missed, 12:00
// makes four hours and 15:58 makes 7:58, both a lack, and 16:00 completes eight hours, which puts
// him on neither list.
test.each([
  ['11:58', 'dailySkipWorkHalfDay'],
  ['12:00', 'dailyWorkLack'],
  ['15:58', 'dailyWorkLack'],
  ['16:00', undefined],
] as const)('a day from 8:00 to %s stands under %s', async (end, wanted) => {
  // Clock-ins that the demo made for this day could widen the span, so they go before the two of
  // this case are stored.
  for (const { id } of clockIns.all(one => one.memberId === accountId && one.clockTime.startsWith(dateStr)))
    clockIns.remove(id)
  for (const time of ['08:00', end])
    clockIns.insert({ ...clockIns.all()[0], memberId: accountId, clockTime: `${dateStr} ${time}:00` })
  const report = await person(cast.salesperson)(queryDailyReport, { dateStr })
  const lists = ['dailySkipWorkHalfDay', 'dailyWorkLack'] as const
  // Comparing the filtered names shows that he stands on the wanted list and also that he is
  // missing from the other. For 16:00, `filter(Boolean)` turns the undefined into an empty list.
  expect(lists.filter(list => report[list]!.some(one => one.name === '陈立'))).toEqual(
    [wanted].filter(Boolean),
  )
})

test('visits of 3 hours and 58 minutes are no four hours, and those from 9:00 to 13:00 are', async () => {
  const days = async () => {
    const { personalData } = (await person(cast.salesperson)(quadrantPersonalV4, { dateStr, accountId }))!
    return [personalData!.validVisitTimeCount1, personalData!.validVisitTimeCount2]
  }
  const ofDay = salesVisits.visits
    .where('memberId', accountId)
    .filter(one => isCompleted(one) && dayOf(one).startsWith('2026-12'))
  // Without an end, none of the December visits adds time, which the two zeros confirm. From here
  // on the first visit alone decides the counts.
  for (const { id } of ofDay) salesVisits.visits.update(id, { endAddress: undefined })
  expect(await days()).toEqual([0, 0])
  const at = (time: string) => ({ ...ofDay[0].startAddress!, actTime: `${dayOf(ofDay[0])} ${time}` })
  salesVisits.visits.update(ofDay[0].id, { startAddress: at('09:00:40'), endAddress: at('12:58:40') })
  expect(await days()).toEqual([0, 1])
  // From 09:00:40 to 13:00:10 it is 3 hours, 59 minutes and 30 seconds, yet the day moves to the
  // first count. Times are thus compared by the minute, as 9:00 to 13:00.
  salesVisits.visits.update(ofDay[0].id, { endAddress: at('13:00:10') })
  expect(await days()).toEqual([1, 0])
})

// The second day is the one after the clock's today. Both get an empty answer and no refusal,
// unlike a day that doesn't exist.
test.each(['2025-01-01', '2026-12-19'])('%s has no portrait', async day => {
  expect(await person(cast.salesperson)(quadrantPersonalDate, { dateStr: day, accountId })).toBeFalsy()
})

test('the tree of people holds only what the caller manages', async () => {
  expect(await person(cast.salesperson)(companyProvenceAccountList)).toEqual([])
  // `toMatchObject` also compares the lengths of arrays, so a second company or department in the
  // manager's tree would fail here.
  expect(await person(cast.provinceManager)(companyProvenceAccountList)).toMatchObject([
    { deptList: [{ name: '浙江省区' }] },
  ])
})

// Asking about himself is allowed, so the answer is undefined and not a 403.
test('an administrator, who sells nothing, has no portrait of his own', async () => {
  const admin = person(salesCast.administrator)
  const own = { dateStr, accountId: salesCast.administrator.memberId }
  expect([await admin(quadrantPersonalDate, own), await admin(quadrantPersonalV4, own)]).toEqual([
    undefined,
    undefined,
  ])
})
