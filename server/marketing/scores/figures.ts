/*
 * Computes the raw figures of one seller for the month around a given day. Four functions each
 * take the seller and the period, gather their own facts and return a part of the profile data,
 * and figuresOf merges the parts into one object. They share no state, so they can run in any
 * order. Most of the counting rests on the tallies of the reports, while the thresholds for notes
 * and visiting hours are set here.
 */
import dayjs from 'dayjs'
import { clamp, groupBy, sumBy, uniqBy } from 'es-toolkit'
import type { ProfileData } from '@/api/marketing/scores'
import { wholeTrucks } from '@/api/monthPlans'
import { intervieweeAmong, listStatuses } from '@/api/visits'
import { attendanceOf } from '@server/marketing/reports/attendance'
import { isWithin, periodOf, rate, type Period } from '@server/marketing/reports/days'
import { kindOf, plansOf, targetsOf, visitsOf } from '@server/marketing/reports/facts'
import type { Seller } from '@server/marketing/reports/scope'
import {
  countOf,
  coverageOf,
  customersIn,
  dealsOf,
  diligenceOf,
  hoursOf,
  attendanceFaultOf,
  marketOf,
  ofTargets,
  onHolidays,
  trucksIn,
} from '@server/marketing/reports/tallies'
import { isInAreaOf, provincesIn, salesUnits } from '@server/marketing/salesOrganisation'
import { salesVisits } from '@server/marketing/salesVisits'
import { dayOf, listStatusOf, writtenOf } from '@server/marketing/visits/visits'
import { inDays } from '@server/core/clock'

// The figures of the month so far that a profile shows behind its scores.

const keyWords = ['需求', '价格', '预算', '线路', '运量', '竞品', '购车', '合同', '交付', '电']

/**
 * Loads the month's visits and targets once and derives nearly all counts from these two lists.
 * Figures on target customers use toTargets, the part of the visits that ofTargets keeps.
 */
function visitFigures(seller: Seller, month: Period): ProfileData {
  const visits = visitsOf([seller], month)
  const targets = targetsOf([seller], month)
  const toTargets = ofTargets(visits)
  // A target without a visit frequency adds 0 to the plan.
  const planned = sumBy(targets, ({ row }) => Number(row.visitFrequencyNum ?? 0))

  // If no interviewee is found, Number(undefined) gives NaN, which equals neither 1 nor 2, so the
  // visit drops out of both role counts.
  const roles = visits.map(({ visit, customer }) =>
    Number(intervieweeAmong(customer?.contactInfos ?? [], visit)?.decisionType),
  )
  const texts = visits.map(({ visit }) => writtenOf(visit) ?? '')
  // Counts how many different key words occur, not how often. A note with 需求, 价格 and a digit has
  // two words and data and falls under visitWriteValidCount1, with one word under Count2. Count3
  // takes notes with either words or a digit but not both, and a note with neither is in none of
  // the three.
  const notes = texts.map(text => ({
    words: countOf(keyWords, word => text.includes(word)),
    hasData: /\d/.test(text),
  }))
  // Whole hours per day, capped at 4: 2.9 hours become 2 and 7.5 become 4. Rounding down is needed
  // because daysOf compares with ===. Days without visits form no group, so daysOf(0) counts only
  // days that had visits of less than an hour in all.
  const fullHours = Object.values(groupBy(visits, one => one.day)).map(ofDay =>
    clamp(Math.floor(hoursOf(ofDay)), 0, 4),
  )
  const daysOf = (hours: number) => countOf(fullHours, full => full === hours)
  // Searches the market's whole store instead of the visits loaded above, so it has to filter by
  // seller and month itself. The result is counted by day, and two timed-out visits on one day
  // count once.
  const timedOut = salesVisits.visits.all(
    one =>
      one.memberId === seller.id &&
      isWithin(dayOf(one), month) &&
      listStatusOf(salesVisits, one) === listStatuses.timedOut,
  )
  // Text lengths of 40 and 60 both belong to the middle group, and shorter texts are in neither
  // count.
  return {
    totalVisitCount: visits.length,
    visitProcessCount: customersIn(visits),
    visitDecisionTypeCount1: countOf(roles, role => role === 1),
    visitDecisionTypeCount2: countOf(roles, role => role === 2),
    visitWriteCompleteCount1: countOf(texts, text => text.length > 60),
    visitWriteCompleteCount2: countOf(texts, text => text.length >= 40 && text.length <= 60),
    visitWriteValidGoalCount: countOf(visits, one => one.hasReachedGoals),
    visitWriteValidNotGoalCount: countOf(visits, one => !one.hasReachedGoals),
    visitWriteValidCount1: countOf(notes, one => one.hasData && one.words >= 2),
    visitWriteValidCount2: countOf(notes, one => one.hasData && one.words === 1),
    visitWriteValidCount3: countOf(notes, one => one.hasData !== one.words > 0),
    targetCustomerCount: targets.length,
    visitTargetCustomerCount: customersIn(toTargets),
    visitTargetCustomerCoverageRate: rate(customersIn(toTargets), targets.length),
    targetCustomerVisitCountArchiveProgress: toTargets.length,
    targetCustomerVisitCountArchivePlanCount: planned,
    targetCustomerVisitCountArchiveProgressRate: rate(toTargets.length, planned),
    targetCustomerVisitCount: toTargets.length,
    targetCustomerEnergyRate: rate(toTargets.length, visits.length),
    validVisitTimeCount1: daysOf(4),
    validVisitTimeCount2: daysOf(3),
    validVisitTimeCount3: daysOf(2),
    validVisitTimeCount4: daysOf(1),
    validVisitTimeCount5: daysOf(0),
    validVisitTimeCount6: uniqBy(timedOut, dayOf).length,
  }
}

/** The number of holidays on which a seller made visits. */
export const workedHolidaysOf = (seller: Seller, month: Period) =>
  uniqBy(onHolidays(visitsOf([seller], month)), one => one.day).length

/**
 * The days and the visits must cover the same seller and month, since diligenceOf sets one against
 * the other.
 */
function attendanceFigures(seller: Seller, month: Period): ProfileData {
  const days = attendanceOf([seller], month)
  const counts = diligenceOf(days, visitsOf([seller], month))
  return {
    leaveDayCount: countOf(days, one => one.state === 'leave'),
    workDayCount: workedHolidaysOf(seller, month),
    holidayWorkDuration: counts.holidayTotalTime,
    workTagSkipWorkDayCount: counts.haveSkipWorkCount,
    workTagHalfWorkDayCount: countOf(days, one => attendanceFaultOf(one) === 'halfDay'),
    workTagWorkDurationLackDayCount: counts.workDurationLackCount,
    workTagCount1: counts.earlyLateCount,
    workTagCount2: counts.earlyEarlyCount,
    workTagCount3: counts.lateLateCount,
    workTagCount4: counts.lateEarlyCount,
  }
}

function salesFigures(seller: Seller, month: Period): ProfileData {
  const { planned, signed, delivered, lost } = dealsOf([seller], month)
  // Weighs plans by trucks, not by rows: with plans of 12 and 8 trucks, largeOrderRatio compares
  // 12 with 20.
  const partOfPlan = (matches: (row: (typeof planned)[number]) => boolean) =>
    rate(trucksIn(planned.filter(matches)), trucksIn(planned))
  // A plan counts as whole trucks only if every intention does. A missing sales mode is taken as
  // whole trucks, and so is a plan without intentions, because every() is true for an empty list.
  return {
    deliverCount: delivered.length,
    volumeTarget: trucksIn(planned),
    planAccuracyContent: `${trucksIn(planned)} | ${delivered.length}`,
    visitIncomeCount: customersIn(signed),
    // Only whole trucks count. Those without a battery and leased ones earn less.
    profitShareRatio: partOfPlan(({ row }) =>
      (row.intentionList ?? []).every(one => String(one.vehicleSalesMode ?? wholeTrucks) === wholeTrucks),
    ),
    largeOrderRatio: partOfPlan(one => one.trucks >= 10),
    customerQuantity: planned.length,
    pclassRate: rate(
      countOf(planned, one => kindOf(one.customer) === 'P'),
      planned.length,
    ),
    informationCoverage: coverageOf([seller], month.to, visitsOf([seller], month)),
    competitiveVictoryRate: rate(trucksIn(signed), trucksIn([...signed, ...lost])),
  }
}

function marketFigures(seller: Seller, month: Period): ProfileData {
  // Steps back one day from the start of the current unit and takes the unit around that day. For
  // 17 May, the month gives 30 April and thus April, and the year gives 31 December and thus the
  // whole former year.
  const lastWhole = (unit: 'month' | 'year') => periodOf(inDays(-1, dayjs(month.to).startOf(unit)), unit)
  // The first two digits of a city code are its province, which is how the company's share is
  // limited to its provinces below.
  const provinces = provincesIn(salesUnits.get(seller.companyId))
  const own = isInAreaOf(seller.id)
  // Only the first plan is read. Without one the target stays undefined, so the profile doesn't
  // show "undefined%", while a target of 0 still shows as "0%".
  const target = plansOf([seller], month)[0]?.plan.marketShare
  const { rank, share } = marketOf(month, own)
  return {
    marketPositionTarget: rank,
    lastKorvelRanking: marketOf(lastWhole('year'), own).rank,
    personalMarketShareRate: `${share}%`,
    companyMarketShareRate: `${marketOf(month, city => provinces.includes(city.slice(0, 2))).share}%`,
    nationalMarketShareRate: `${marketOf(month, () => true).share}%`,
    marketShareTarget: target === undefined ? undefined : `${target}%`,
    lastMonthFirstMarketShareTarget: `${marketOf(lastWhole('month'), own).leaderShare}%`,
  }
}

/**
 * Parts are merged in this order, so a later one would overwrite a field of the same name.
 */
export const figuresOf = (seller: Seller, day: string): ProfileData =>
  Object.assign(
    {},
    ...[visitFigures, attendanceFigures, salesFigures, marketFigures].map(part =>
      part(seller, periodOf(day, 'month')),
    ),
  )
