import dayjs from 'dayjs'
import { workingDay } from '@/api/marketing/dailyWork'
import { divide } from '@/utils/money'
import { inDays, isWorkDay, nowText, today } from '@server/core/clock'
import { refuseUnless } from '@server/core/refusal'

const dayForm = 'YYYY-MM-DD'

/** A period by its first and last day, "YYYY-MM-DD". If it ends before it starts, it is empty. */
export interface Period {
  from: string
  to: string
}

/** The day that a request asks about. A month stands for its last day so far, and an empty text for today. */
export function dayIn(text?: string | null) {
  if (!text) return today()
  const [, month, date] = /^(\d{4}-\d\d)(-\d\d(?: \d\d:\d\d(?::\d\d)?)?)?$/.exec(text) ?? []
  const day = `${month}${date?.slice(0, 3) ?? '-01'}`
  refuseUnless(month && dayjs(day).format(dayForm) === day, '日期不正确')
  if (date) return day
  return today().startsWith(month) ? today() : dayjs(day).endOf('month').format(dayForm)
}

/** The part of the day's month or year up to that day. */
export const periodOf = (day: string, unit: 'day' | 'month' | 'year'): Period => ({
  from: dayjs(day).startOf(unit).format(dayForm),
  to: day,
})

export const upTo = (day: string): Period => ({ from: '', to: day })

export const isWithin = (time: string | undefined, { from, to }: Period): time is string =>
  Boolean(time) && from <= time! && time!.slice(0, 10) <= to

/**
 * The work days of a period that have begun. Today counts from the start of the working hours, so nobody is absent
 * before.
 */
export function workDaysIn({ from, to }: Period) {
  const begun = nowText().slice(11) < workingDay.start ? inDays(-1) : today()
  const days = [] as string[]
  const last = to < begun ? to : begun
  for (let day = dayjs(from); !day.isAfter(last); day = day.add(1, 'day')) days.push(day.format(dayForm))
  return days.filter(isWorkDay)
}

/** A share in percent, or 0 if the whole is 0. */
export const rate = (part: number, whole: number) => (whole ? divide(100 * part, whole, 1) : 0)
