import dayjs from 'dayjs'
import { range } from 'es-toolkit'
import { cast } from '@server/core/cast'
import { now, nowText } from '@server/core/clock'
import { salesPeople } from './salesOrganisation'

const chen = cast.salesperson.memberId
const usual = ['07:52:36', '18:05:12']
const late = ['08:24:10', '18:05:12']
const long = ['07:15:08', '19:10:45']

/**
 * The times of the clock-ins, or the reason for a leave, by the day in a cycle of 29 days. Days that are missing here are
 * usual ones. Everybody begins on another day of the cycle.
 */
const cycle: Record<number, string[] | string> = {
  1: long,
  3: late,
  5: ['07:48:20', '16:40:03'],
  8: '年假',
  10: long,
  12: ['08:41:55', '17:02:31'],
  15: [],
  17: long,
  20: late,
  25: '事假',
}

/** 陈立 has yet to clock in today. */
const chensDay = (daysAgo: number) => (daysAgo ? (daysAgo % 8 === 2 ? late : usual) : [])

/** The work days of a year, with everybody's clock-ins or reason for a leave. */
function workDays() {
  const people = salesPeople()
  return range(365, -1, -1).flatMap(daysAgo => {
    const date = dayjs(now()).subtract(daysAgo, 'day')
    const day = date.format('YYYY-MM-DD')
    return (date.day() % 6 ? people : []).map(({ id: memberId }, nth) => ({
      memberId,
      day,
      attendance: memberId === chen ? chensDay(daysAgo) : (cycle[(daysAgo + nth) % 29] ?? usual),
    }))
  })
}

/** The clock-ins of a year, up to now. */
export function demoClockTimes() {
  const time = nowText()
  return workDays()
    .flatMap(({ memberId, day, attendance }) =>
      Array.isArray(attendance) ? attendance.map(at => ({ memberId, clockTime: `${day} ${at}` })) : [],
    )
    .filter(one => one.clockTime <= time)
}

export const demoLeaves = () =>
  workDays().flatMap(({ attendance, ...workDay }) =>
    Array.isArray(attendance) ? [] : { ...workDay, reason: attendance },
  )
