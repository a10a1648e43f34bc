/*
 * Builds a salesperson's report for one day out of his visits, and stores the summary and advice
 * that he writes for it. Hours, expenses and visit lists are computed anew at each query; only the
 * two texts are kept. Both handlers first bring the requested date into one form, since days are
 * compared as text throughout.
 */
import dayjs from 'dayjs'
import { sumBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { queryMyDailyReport, saveMyDailyReport } from '@/api/marketing/visits'
import { round, sumOf } from '@/utils/money'
import { inDays, isWorkDay, minutesBetween, now } from '@server/core/clock'
import { collection } from '@server/core/database'
import { refuseFuture, refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { salesVisits } from './salesVisits'
import { rowOf } from './visits/views'
import { dayOf, isCompleted, isOpen, type Point, type Visit } from './visits/visits'

/**
 * Holds one report for each member and day, which the saving handler keeps so by looking for an
 * earlier one first.
 */
export const reports = collection<{ memberId: number; day: string; summaryText: string; adviceText: string }>(
  'dailyVisitReports',
)

/** The day that a request names, as "YYYY-MM-DD". */
function dayFrom(text: string) {
  // Months and days of one digit pass, so "2024-3-5" is accepted and returned as "2024-03-05".
  // Without that padding it would match neither the stored reports nor the start of a visit's
  // times.
  refuseUnless(/^\d{4}-\d\d?-\d\d?$/.test(text), '日期不正确')
  refuseFuture('日期', text)
  return dayjs(text).format('YYYY-MM-DD')
}

/** Whether a report can be edited: today's and yesterday's can. */
const canEdit = (day: string) => dayjs(now()).diff(day, 'day') <= 1

/**
 * Calls itself until a working day comes: with two days off ahead, the third day is returned.
 */
function nextWorkDay(day: string): string {
  const next = inDays(1, day)
  return isWorkDay(next) ? next : nextWorkDay(next)
}

/**
 * A missing time or an end before the start counts as 0 hours, so unfinished trips never reduce a
 * sum. 90 minutes give 1.5.
 */
const hoursBetween = (from?: Point, to?: Point) =>
  Math.max(0, minutesBetween(from?.actTime, to?.actTime) ?? 0) / 60

/** The hours on the way to a visit and home again. A way home that ended on a later day doesn't count. */
function tripHours(visit: Visit) {
  // Leaving at 08:00, arriving at 09:30, ending at 16:00 and being home at 17:00 gives 1.5 + 1 =
  // 2.5 hours. Home after midnight leaves 1.5.
  const home = visit.returnTrip?.address
  const isSameDay = home?.actTime?.startsWith(dayOf(visit))
  return (
    hoursBetween(visit.departAddress, visit.startAddress) +
    hoursBetween(visit.endAddress, isSameDay ? home : undefined)
  )
}

/**
 * An empty type name falls back to the item in the expense's content. Amounts become numbers here
 * for the sum in the report.
 */
const expensesOf = (visit: Visit) =>
  (visit.visitExpenseList ?? []).map(({ expenseTypeName, expenseContent, amount, remark }) => ({
    expenseTypeName: expenseTypeName || expenseContent?.item?.item || '',
    amount: Number(amount),
    remark,
  }))

serve(queryMyDailyReport, salesForce, ({ queryDate }, { member }) => {
  const day = dayFrom(queryDate)
  const nextWorkDate = nextWorkDay(day)
  const visitsOn = (wanted: string) =>
    salesVisits.visits.where('memberId', member.id).filter(one => dayOf(one) === wanted)
  // Hours, expenses and the finished list all rest on completed visits; an open visit of the day
  // adds nothing.
  const finished = visitsOn(day).filter(isCompleted)
  // Drops missing times and those of other days, such as a return after midnight. Sorting as text
  // puts them in order of time because the date and time have fixed places.
  const times = finished
    .flatMap(one => [one.beginTime, one.endAddress?.actTime, one.returnTrip?.address.actTime])
    .filter(time => time?.startsWith(day))
    .sort()
  const first = times[0]
  const last = times.at(-1)
  const expenseList = finished.flatMap(expensesOf)
  const written = reports.where('memberId', member.id).find(one => one.day === day)
  // The working hours span the first to the last time, gaps included: 08:30 to 17:00 gives 8.5.
  // Without any times they are 0 and both clock texts are empty.
  return {
    workLabel: isWorkDay(day) ? '工作日' : '休息日',
    workStartTime: first?.slice(11, 16) ?? '',
    workEndTime: last?.slice(11, 16) ?? '',
    workHour: round(hoursBetween({ actTime: first }, { actTime: last }), 1),
    tripHour: round(sumBy(finished, tripHours), 1),
    visitHour: round(
      sumBy(finished, one => hoursBetween(one.startAddress, one.endAddress)),
      1,
    ),
    finishedVisitList: finished.map(one => rowOf(salesVisits, one)),
    expenseList,
    expenseAmountSum: sumOf(expenseList, one => one.amount),
    nextWorkDate,
    nextWorkDateVisitList: visitsOn(nextWorkDate)
      .filter(one => isOpen(salesVisits, one) || isCompleted(one))
      .map(one => rowOf(salesVisits, one)),
    summaryText: written?.summaryText ?? '',
    adviceText: written?.adviceText ?? '',
    canEdit: canEdit(day),
  }
})

serve(saveMyDailyReport, salesForce, ({ reportDate, summaryText, adviceText = '' }, { member }) => {
  const day = dayFrom(reportDate)
  refuseUnless(canEdit(day), '该日报已不能修改')
  refuseUnless(summaryText.trim(), '请输入今日总结')
  // Found by the normalized day, so saving again changes the same report instead of adding a
  // second.
  const written = reports.where('memberId', member.id).find(one => one.day === day)
  reports.upsert(written, { memberId: member.id, day, summaryText, adviceText })
})
