import { groupBy, keyBy } from 'es-toolkit'
import { workingDay } from '@/api/marketing/dailyWork'
import type { workLabels } from '@/api/marketing/nationalReports'
import { today } from '@server/core/clock'
import { collection } from '@server/core/database'
import { clockIns } from '@server/marketing/dailyWork'
import { demoLeaves } from '@server/marketing/demoAttendance'
import { isWithin, workDaysIn, type Period } from './days'
import type { Seller } from './scope'

export type WorkLabel = (typeof workLabels)[number]

export const leaves = collection<{ memberId: number; day: string; reason: string }>('salesLeaves', demoLeaves)

const longDay = { start: '07:30:00', end: '18:30:00' }

/** The label of a day with these first and last clock-ins. Without a last one, the day still goes on. */
export function workLabelOf(first: string, last = workingDay.end): WorkLabel {
  const isEarlyBack = last < workingDay.end
  if (first > workingDay.start) return isEarlyBack ? '晚出早归' : '晚出晚归'
  if (isEarlyBack) return '早出早归'
  return first <= longDay.start && last >= longDay.end ? '早出晚归' : '标准'
}

const minutesOf = (time: string) => 60 * Number(time.slice(0, 2)) + Number(time.slice(3, 5))

/** Somebody's work day. */
export interface Attendance {
  seller: Seller
  day: string
  state: 'present' | 'leave' | 'absent'
  /** True if the member came in time and didn't leave early. */
  isQualified: boolean
  hours: number
  label?: WorkLabel
  /** "HH:mm:ss" */
  first?: string
  last?: string
  /** The reason for the leave. */
  reason?: string
}

/** The attendance of these sellers on each work day of a period. */
export function attendanceOf(sellers: Seller[], period: Period): Attendance[] {
  const clocked = groupBy(
    clockIns.all(one => isWithin(one.clockTime, period)),
    one => `${one.memberId} ${one.clockTime.slice(0, 10)}`,
  )
  const onLeave = keyBy(leaves.all(), one => `${one.memberId} ${one.day}`)
  const openDay = today()
  return workDaysIn(period).flatMap(day =>
    sellers.map((seller): Attendance => {
      const key = `${seller.id} ${day}` as const
      const times = clocked[key]?.map(one => one.clockTime.slice(11)).sort()
      if (!times) {
        const reason = onLeave[key]?.reason
        return { seller, day, state: reason ? 'leave' : 'absent', isQualified: false, hours: 0, reason }
      }
      const first = times[0]
      const latest = times.at(-1)!
      // Before the end of today's work, no clock-in is the last one.
      const last = day < openDay || latest >= workingDay.end ? latest : undefined
      const label = workLabelOf(first, last)
      const hours = (minutesOf(last ?? first) - minutesOf(first)) / 60
      const isQualified = label === '标准' || label === '早出晚归'
      return { seller, day, state: 'present', isQualified, hours, label, first, last }
    }),
  )
}
