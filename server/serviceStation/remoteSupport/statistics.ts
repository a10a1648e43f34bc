/*
 * Answers a user's questions about their own remote support calls over a day, a week or a month.
 * Each answer starts from the same split of the calls into chart points; totals flatten the points
 * again, so they count the same calls as the charts. Chart answers come under the period's number
 * as their key.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { range, sumBy } from 'es-toolkit'
import { stations } from '@/api/audience'
import * as api from '@/api/serviceStation/remoteSupport'
import { now } from '@server/core/clock'
import { serve, type Call } from '@server/core/serve'
import { myCollaborations, type Collaboration } from './collaborations'

/** The number of a day's week in its month, from 0. Weeks begin on Monday. */
const weekInMonth = (day: Dayjs) => Math.floor((day.date() - 1 + ((day.startOf('month').day() + 6) % 7)) / 7)

/** The user's calls in a period as lists, one for each point of its chart: a day, or in a month a week. */
function pointsOf(timeType: number, call: Call, assistMode = 0) {
  const today = dayjs(now())
  // Records without a call are dropped here, which is what lets the helpers below read `call!`. An
  // `assistMode` of 0 takes every mode.
  const calls = myCollaborations(call).all(
    one => Boolean(one.call) && (!assistMode || one.assistMode === assistMode),
  )
  const on = (matches: (day: Dayjs) => boolean) => calls.filter(one => matches(dayjs(one.openTime)))
  // A month has at least five points, even if the last stays empty. One of 31 days that begins on
  // a Sunday needs six: its last day gives (30 + 6) / 7, rounded down to 5, counted from 0.
  if (timeType === api.periods.month)
    return range(Math.max(5, weekInMonth(today.endOf('month')) + 1)).map(week =>
      on(day => day.isSame(today, 'month') && weekInMonth(day) === week),
    )
  // A week is the seven days that end today, from -6 to 0, not the calendar week. Any other period
  // is today alone.
  return range(timeType === api.periods.week ? -6 : 0, 1).map(days =>
    on(day => day.isSame(today.add(days, 'day'), 'day')),
  )
}

const counts = (calls: Collaboration[]) => ({
  callNum: calls.length,
  connectNum: calls.filter(one => one.call!.seconds).length,
})
const talkTime = (calls: Collaboration[]) => ({ assistTimeSum: sumBy(calls, one => one.call!.seconds) })

serve(api.wholeOverview, stations, ({ timeType }, call) => {
  const calls = pointsOf(timeType, call).flat()
  return { ...counts(calls), ...talkTime(calls) }
})

// Two connected calls out of three give a rate of 67. The `|| 1` makes a point without calls 0
// instead of NaN.
serve(api.connectnumview, stations, ({ timeType, assistMode }, call) => ({
  [timeType]: pointsOf(timeType, call, assistMode)
    .map(counts)
    .map(point => ({ ...point, connectRate: Math.round((100 * point.connectNum) / (point.callNum || 1)) })),
}))

serve(api.supporttypescale, stations, ({ timeType }, call) => {
  const calls = pointsOf(timeType, call).flat()
  return {
    [timeType]: api.supportTypes
      .map(({ value }) => ({
        assistType: value,
        supportTypeCount: calls.filter(one => one.assistType === value).length,
      }))
      .filter(one => one.supportTypeCount),
  }
})

serve(api.supperedTime, stations, ({ timeType }, call) => ({
  [timeType]: pointsOf(timeType, call).map(talkTime),
}))
