/*
 * Reports how the sellers visited and attended: ratios, scores, tables behind the charts,
 * headcounts and the list of absences. Visits and expected work days travel together as one
 * `Work`, which is read once for a period and then narrowed by day or unit, so that ratios and
 * scores rest on the same facts. The tables turn such work into rows, filter them and cut out a
 * page. Sellers come from `scopeOf`, so a caller gets figures only for people whose work he may
 * read.
 */
import dayjs from 'dayjs'
import { mean, range } from 'es-toolkit'
import { salesAdministrators } from '@/api/audience'
import {
  anyWorkLabel,
  nationalAverage,
  queryAttendanceTable,
  queryNationalSalesList,
  querySkipOffList,
  queryVisitDetail,
  queryVisitResultTable,
  queryVisitTargetTable,
  queryWorkLabelTable,
  tableFlags,
  workLabels,
  type Headcount,
  type ScoreLists,
  type TableQuery,
  type TableRow,
} from '@/api/marketing/nationalReports'
import { minus, round } from '@/utils/money'
import { isWorkDay } from '@server/core/clock'
import { finds, pageOf } from '@server/core/lists'
import { serve, type Call } from '@server/core/serve'
import { textOf } from '@server/marketing/dictionaries'
import { branches, regionsOf } from '@server/marketing/salesOrganisation'
import { salesVisits } from '@server/marketing/salesVisits'
import { customerNameOf } from '@server/marketing/visits/views'
import { attendanceOf } from './attendance'
import { dayIn, isWithin, periodOf, rate, workDaysIn, type Period } from './days'
import { visitsOf } from './facts'
import { namesOf, scopeOf, worksIn, type Seller } from './scope'

/** The visits of a period, and the days on which people were expected to work. */
const workOf = (sellers: Seller[], period: Period) => ({
  visits: visitsOf(sellers, period),
  days: attendanceOf(sellers, period).filter(one => one.state !== 'leave'),
})
export type Work = ReturnType<typeof workOf>

/**
 * Both lists go through the same test, so the visits and days of a part always belong together.
 */
export const workWhere = (
  { visits, days }: Work,
  fits: (fact: { seller: Seller; day: string }) => boolean,
) => ({
  visits: visits.filter(fits),
  days: days.filter(fits),
})

/**
 * The shares of the facts for which `holds` is true, and of the others. Only one is rounded, so that both make 100%.
 */
function shares<Fact>(facts: Fact[], holds: (fact: Fact) => boolean) {
  // One fact of three gives 33.3, and the other share is then 66.7.
  const share = rate(facts.filter(holds).length, facts.length)
  // Without facts the other share is 0 too. Otherwise an empty day would show 100% failures.
  return [share, facts.length ? minus(100, share) : 0]
}

export function ratiosOf({ visits, days }: Work) {
  // People on leave are no longer in `days`, so leave neither helps nor harms this ratio.
  const [attendanceSuccessRatio, attendanceFileRatio] = shares(days, one => one.isQualified)
  const [todayVisitTargetCustomerRatio, todayVisitOtherCustomerRatio] = shares(visits, one => one.isTarget)
  const [haveGoalRatio, noGoalRatio] = shares(visits, one => one.hasReachedGoals)
  const [haveHarvestRatio, noHarvestRatio] = shares(visits, one => one.hasHarvest)
  return {
    attendanceSuccessRatio,
    attendanceFileRatio,
    todayVisitTargetCustomerRatio,
    todayVisitOtherCustomerRatio,
    haveGoalRatio,
    noGoalRatio,
    haveHarvestRatio,
    noHarvestRatio,
  }
}

/**
 * The score of some work, up to 100: the mean of reached goals, harvests and, if anybody was expected to work,
 * attendance.
 */
export function visitScoreOf(work: Work) {
  const { attendanceSuccessRatio, haveGoalRatio, haveHarvestRatio } = ratiosOf(work)
  // On a free day attendance is left out of the mean instead of counting as 0. Goals of 60 and
  // harvests of 30 then score 45, not 30.
  const attendance = work.days.length ? [attendanceSuccessRatio] : []
  return round(mean([...attendance, haveGoalRatio, haveHarvestRatio]), 1)
}

const twoWeeksBefore = (day: string) => dayjs(day).subtract(2, 'week').format('YYYY-MM-DD')

/** The work of the day's year. In January it includes the days before that `scoreListsOf` needs. */
export function yearsWork(sellers: Seller[], day: string) {
  // Days in this format sort as text in the order of time, so the first is the earlier one. For 5
  // January 2027 that is 22 December 2026, and from 15 January on it is the start of the year.
  const [from] = [twoWeeksBefore(day), periodOf(day, 'year').from].sort()
  return workOf(sellers, { from, to: day })
}

export const workWithin = (work: Work, period: Period) => workWhere(work, one => isWithin(one.day, period))

/** The scores of the country and of each branch, on the last seven work days and in the months of the day's year. */
export function scoreListsOf(work: Work, day: string): ScoreLists {
  // The country's score is worked out from all the work, not as the mean of the branches' scores,
  // so a branch with many visits weighs more.
  const scores = (date: string, period: Period) => {
    const then = workWithin(work, period)
    return [
      { deptName: nationalAverage, date, score: visitScoreOf(then) },
      ...branches().map(({ id, name }) => ({
        deptName: name,
        date,
        score: visitScoreOf(workWhere(then, one => worksIn(id)(one.seller))),
      })),
    ]
  }
  // The two weeks must not reach further back than those in `yearsWork`, or the earliest days
  // would be scored without any work.
  return {
    dayScoreList: workDaysIn({ from: twoWeeksBefore(day), to: day })
      .slice(-7)
      .flatMap(date => scores(date, periodOf(date, 'day'))),
    monthScoreList: range(dayjs(day).month() + 1).flatMap(month => {
      // Day.js keeps to the month when it changes it: 31 March becomes 28 February before the end
      // of the month is taken.
      const last = dayjs(day).month(month).endOf('month').format('YYYY-MM-DD')
      // In the current month this period may run past the asked day, but the work ends there, so
      // nothing later counts. In January it also leaves out the December days that `yearsWork`
      // added.
      return scores(`${month + 1}月`, periodOf(last, 'month'))
    }),
  }
}

const askedDay = (queryDate?: string) => periodOf(dayIn(queryDate), 'day')

serve(queryVisitDetail, salesAdministrators, ({ queryDate }, call) => {
  const sellers = scopeOf(call)
  const period = askedDay(queryDate)
  // Read once for the whole year, as the day's ratios, its labels and both score lists are all cut
  // from it.
  const year = yearsWork(sellers, period.to)
  const work = workWithin(year, period)
  return {
    ...ratiosOf(work),
    ...scoreListsOf(year, period.to),
    isWorkDay: Number(isWorkDay(period.to)),
    workLabelList: workLabels.map(workLabel => ({
      workLabel,
      workLabelNum: work.days.filter(one => one.label === workLabel).length,
    })),
  }
})

/**
 * The goals are joined to one text. If there are none, or their text is empty, the planned result
 * stands in for them.
 */
const visitRows = ({ visits }: Work) =>
  visits.map(({ seller, visit, isTarget, hasReachedGoals, hasHarvest }): TableRow => ({
    ...namesOf(seller),
    customerName: customerNameOf(salesVisits, visit),
    visitTypeName: textOf('visit_type', visit.visitType),
    goal: visit.goalList?.map(one => one.goal).join('、') || visit.planResult,
    targetCustomerFlag: Number(isTarget),
    goalFlag: Number(hasReachedGoals),
    harvestFlag: Number(hasHarvest),
  }))

/**
 * The times lose their seconds. A day without a last clock-in, such as one that still goes on, has
 * no end time.
 */
const dayRows = ({ days }: Work) =>
  days.map(({ seller, label, first, last, isQualified }): TableRow => ({
    ...namesOf(seller),
    label,
    startTime: first?.slice(0, 5),
    endTime: last?.slice(0, 5),
    attendanceFlag: Number(isQualified),
  }))

const tableOf = (rowsOf: (work: Work) => TableRow[]) => (query: TableQuery, call: Call) => {
  const sellers = scopeOf(call, { companyId: query.companyId, deptId: query.companyDeptId })
  // A flag sent as "0" does filter, because the text isn't empty, while a missing one lets all
  // rows through. A row that lacks the asked flag never matches, as an attendance row does when
  // asked for `goalFlag`.
  const fits = (row: TableRow) =>
    finds(query.name, row.accountName) &&
    tableFlags.every(flag => !query[flag] || Number(query[flag]) === row[flag]) &&
    (!query.label || query.label === anyWorkLabel || query.label === row.label)
  // The rows are filtered before the page is cut, so the total counts all matching rows and can
  // equal the number in the chart.
  return pageOf(rowsOf(workOf(sellers, askedDay(query.queryDate))).filter(fits), query)
}

serve(queryVisitTargetTable, salesAdministrators, tableOf(visitRows))
serve(queryVisitResultTable, salesAdministrators, tableOf(visitRows))
serve(queryAttendanceTable, salesAdministrators, tableOf(dayRows))
// Days without a label go first. The heading's label lets every row through, and its total would
// otherwise exceed the sum of the bars.
serve(
  queryWorkLabelTable,
  salesAdministrators,
  tableOf(work => dayRows(work).filter(row => row.label)),
)

serve(queryNationalSalesList, salesAdministrators, ({ queryDate }, call) => {
  const sellers = scopeOf(call)
  const days = attendanceOf(sellers, askedDay(queryDate))
  // Serves branches and regions alike, since `worksIn` matches an id with either. The total counts
  // all sellers of the unit, whatever their attendance.
  function headcountOf({ id, name }: { id: number; name: string }): Headcount {
    const count = (state: string) => days.filter(one => one.state === state && worksIn(id)(one.seller)).length
    return {
      deptId: id,
      deptName: name,
      totalManagerNum: sellers.filter(worksIn(id)).length,
      workManagerNum: count('present'),
      offNum: count('leave'),
      skipNum: count('absent'),
    }
  }
  // People at the branch itself count in the branch but in none of its regions, so the regions may
  // add up to less.
  return branches().map(branch => ({ ...headcountOf(branch), sonList: regionsOf(branch).map(headcountOf) }))
})

// Type 1 marks leave and 0 any other state that isn't present.
serve(querySkipOffList, salesAdministrators, ({ deptId, queryDate }, call) =>
  attendanceOf(scopeOf(call, { deptId }), askedDay(queryDate))
    .filter(one => one.state !== 'present')
    .map(({ seller, state, reason }) => ({ ...namesOf(seller), reason, type: Number(state === 'leave') })),
)
