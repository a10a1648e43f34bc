/*
 * Serves the calendar of business trips and takes its clocks. A day's page and a month's overview
 * are put together from day records, matters, plans and the played travel system, and both convert
 * due plans before they read anything. A clock arrives at one handler, which passes it to
 * clockMatter or clockDay. Both look up the record and the step, refuse what doesn't fit, and only
 * then write the clock.
 */
import dayjs from 'dayjs'
import { maker } from '@/api/audience'
import { isFixed, skippedBefore, takesClocks, type SignClockRecord } from '@/api/clockIn'
import * as api from '@/api/office/trip'
import { daysOfMonth, newClock, requestedDay, stepAmong, withClock } from '@server/clockIn/clocks'
import { now } from '@server/core/clock'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { mattersOf, step } from './matters'
import { convertDuePlans, shownPlan } from './plans'
import {
  daySteps,
  ensureDay,
  matterRow,
  matterSteps,
  myDays,
  myMatters,
  stepsOf,
  tripDays,
  tripPlans,
} from './records'

/** Plays the travel system: everybody is away from Tuesday to Thursday. */
function applicationsOn(date: string, memberId: number): api.TripApplication[] {
  // day(2) is the Tuesday of the week that begins on Sunday. For Wednesday the 15th the trip runs
  // from the 14th to the 16th; for Sunday the 12th it would start on the 14th, so there is none.
  const start = dayjs(date).day(2)
  const end = dayjs(date).day(4)
  if (start.isAfter(date) || end.isBefore(date)) return []
  return [
    {
      tripNo: `CC${start.format('YYYYMMDD')}${memberId}`,
      tripType: api.domesticTrip,
      tripStartDate: start.format('YYYY-MM-DD 08:00:00'),
      tripEndDate: end.format('YYYY-MM-DD 18:00:00'),
    },
  ]
}

const plansOn = (date: string, { member }: Call) =>
  tripPlans.all(one => one.memberId === member.id && one.planTime === date)

serve(api.initTripCalendar, maker, ({ submitDate }, call) => {
  convertDuePlans()
  const { id, date, clocks } = ensureDay(call.member.id, requestedDay(submitDate))
  return {
    id,
    signUpDTOList: clocks,
    workMattersDTOList: mattersOf(id, call).map(matterRow),
    businessTripDTOList: applicationsOn(date, call.member.id),
    workPlanDTOList: plansOn(date, call).map(shownPlan),
  }
})

serve(api.getTripMonthCalendarList, maker, ({ createDate }, call) => {
  convertDuePlans()
  const days = myDays(call).all()
  // A day without a record has no id, for which mattersOf finds nothing, so it counts 0 matters.
  return daysOfMonth(createDate).map(date => ({
    date,
    matterNum: mattersOf(days.find(one => one.date === date)?.id, call).length,
    planNum: plansOn(date, call).length,
    isTrip: applicationsOn(date, call.member.id).length > 0,
  }))
})

serve(api.getTripSignConfigList, maker, ({ signUpType, matterConfigId }) =>
  signUpType === 'MATTER' ? matterSteps(matterConfigId) : daySteps.map(one => ({ ...one, isEnabled: true })),
)

/** The time at home, and the local time by the longitude: abroad, people clock on the local day. */
const timesOf = ({ longitude }: SignClockRecord) => [now(), now() + (longitude - 120) * 4 * 60_000]

function clockDay(sent: SignClockRecord, call: Call) {
  const { id, date, clocks } = myDays(call).need(sent.busiId)
  const signStep = stepAmong(daySteps, sent.signUpConfigId)
  const isStart = signStep === daySteps[0]
  const isOpen = (time: number) => (isStart ? dayjs(time).isSame(date, 'day') : takesClocks(date, time))
  // One fitting time is enough. At 03:00 at home, a longitude of 0 gives (0 - 120) * 4 = -480
  // minutes, 19:00 of the day before, so yesterday can still be started there.
  refuseUnless(timesOf(sent).some(isOpen), '只能为今天打卡')
  // A day is started once, and no other step comes before that. With clocks present only the start
  // can fail here, without them only a later step, so their count also picks the text.
  refuseUnless(isStart ? !clocks.length : clocks.length, clocks.length ? '今日已签到' : '请先签到')
  const clock = newClock(signStep, sent)
  tripDays.update(id, { clocks: withClock(clocks, clock) })
  return clock
}

function clockMatter(sent: SignClockRecord, call: Call) {
  const matter = myMatters(call).need(sent.busiId)
  const signStep = stepAmong(stepsOf(matter), sent.signUpConfigId)
  const skipped = skippedBefore(stepsOf(matter), matter.clocks, signStep)
  const { date } = tripDays.get(matter.calendarId)!
  refuseUnless(
    timesOf(sent).some(time => takesClocks(date, time)),
    '只能为今天打卡',
  )
  // The text is built even if nothing was skipped, hence the optional access.
  refuseUnless(!skipped, `请先完成${skipped?.signUpName}打卡`)
  refuseUnless(!isFixed(stepsOf(matter), matter.clocks, signStep), '后面的卡已打，不能重新打卡')
  refuseUnless(sent.picList?.length, '请上传水印照片')
  const clock = newClock(signStep, sent)
  // Refuses a submitted or discarded matter, and puts a fresh one under way together with its
  // first clock.
  step.clock(matter, { clocks: withClock(matter.clocks, clock) })
  return clock
}

serve(api.tripSignClock, maker, (sent, call) =>
  (sent.signUpType === 'MATTER' ? clockMatter : clockDay)(sent, call),
)
