import dayjs from 'dayjs'
import { maker } from '@/api/audience'
import { clockOf, isFixed, skippedBefore, takesClocks, type SignClockRecord } from '@/api/clockIn'
import * as api from '@/api/office/trip'
import { dayOf, daysOfMonth, newClock, shownClocks, stepAmong, withClock } from '@server/clockIn/clocks'
import { now } from '@server/core/clock'
import { steps } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { slowWork } from '@server/core/slowWork'
import { convertDuePlans, shownPlan } from './plans'
import {
  daySteps,
  ensureDay,
  matterSteps,
  myDays,
  myMatters,
  namesOf,
  newMatter,
  shownMatter,
  stepsOf,
  tripDays,
  tripMatters,
  tripPlans,
  types,
  typeWith,
  type Matter,
} from './records'

const { new: fresh, underWay, submitted, discarded } = api.tripStatus
const over = '该行程事项已提交或已废弃'
const step = steps(tripMatters, 'status', {
  clock: [[fresh, underWay], underWay, over],
  submit: [[fresh, underWay], submitted, over],
  discard: [[fresh, underWay], discarded, over],
})

/** Plays the travel system: everybody is away from Tuesday to Thursday. */
function applicationsOn(date: string, memberId: number): api.TripApplication[] {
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

const mattersOf = (calendarId: number | string | undefined, call: Call) =>
  myMatters(call).all(one => one.calendarId === Number(calendarId))
const plansOn = (date: string, { member }: Call) =>
  tripPlans.all(one => one.memberId === member.id && one.planTime === date)

serve(api.initTripCalendar, maker, ({ submitDate }, call) => {
  convertDuePlans()
  const { id, date, clocks } = ensureDay(call.member.id, dayOf(submitDate))
  return {
    id,
    signUpDTOList: shownClocks(clocks, call),
    workMattersDTOList: mattersOf(id, call).map(one => shownMatter(one, call)),
    businessTripDTOList: applicationsOn(date, call.member.id),
    workPlanDTOList: plansOn(date, call).map(shownPlan),
  }
})

serve(api.getTripMonthCalendarList, maker, ({ createDate }, call) => {
  convertDuePlans()
  const days = myDays(call).all()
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

/** At home, and by the sun where the clock is made: abroad one works on one's own day. */
const timesOf = ({ longitude }: SignClockRecord) => [now(), now() + (longitude - 120) * 4 * 60_000]

function clockDay(sent: SignClockRecord, call: Call) {
  const { id, date, clocks } = myDays(call).need(sent.busiId)
  const kind = stepAmong(daySteps, sent.signUpConfigId)
  const isStart = kind === daySteps[0]
  const isOpen = (time: number) => (isStart ? dayjs(time).isSame(date, 'day') : takesClocks(date, time))
  refuseUnless(timesOf(sent).some(isOpen), '只能为今天打卡')
  refuseUnless(isStart ? !clocks.length : clocks.length, clocks.length ? '今日已签到' : '请先签到')
  const clock = newClock(kind, sent)
  tripDays.update(id, { clocks: withClock(clocks, clock) })
  return clock
}

function clockMatter(sent: SignClockRecord, call: Call) {
  const matter = myMatters(call).need(sent.busiId)
  const kind = stepAmong(stepsOf(matter), sent.signUpConfigId)
  const skipped = skippedBefore(stepsOf(matter), matter.clocks, kind)
  const { date } = tripDays.get(matter.calendarId)!
  refuseUnless(
    timesOf(sent).some(time => takesClocks(date, time)),
    '只能为今天打卡',
  )
  refuseUnless(!skipped, `请先完成${skipped?.signUpName}打卡`)
  refuseUnless(!isFixed(stepsOf(matter), matter.clocks, kind), '后续节点已打卡，不能重新打卡')
  refuseUnless(sent.picList?.length, '请上传水印照片')
  const clock = newClock(kind, sent)
  step.clock(matter, { clocks: withClock(matter.clocks, clock) })
  return clock
}

serve(api.tripSignClock, maker, (sent, call) =>
  (sent.signUpType === 'MATTER' ? clockMatter : clockDay)(sent, call),
)

serve(api.getTripTypeList, maker, () => types)
serve(api.getTripWorkMattersList, maker, ({ calendarId }, call) =>
  mattersOf(calendarId, call).map(one => shownMatter(one, call)),
)
serve(api.getTripWorkMattersDetail, maker, ({ id }, call) => shownMatter(myMatters(call).need(id), call))

const openSteps = (matter: Matter) => stepsOf(matter).filter(one => !clockOf(matter.clocks, one.id))

function checkSummary(matter: Matter) {
  if (!openSteps(matter).length) refuseWrong(api.summaryChecks(matter))
}

serve(api.saveTripWorkMatters, maker, ({ id, calendarId, matterSubTypeIdList, ...form }, call) => {
  const work = { ...api.noParty, ...form, matterSubTypeId: matterSubTypeIdList[0] ?? '' }
  refuseWrong(api.tripMatterChecks(work, typeWith(work.matterTypeId)))
  if (!id) return tripMatters.insert(newMatter(myDays(call).need(calendarId), work)).id
  const before = myMatters(call).need(id)
  refuseUnless(!api.isFinal(before), over)
  checkSummary(tripMatters.update(before.id, work))
  return before.id
})

serve(api.submitTripWorkMatters, maker, ({ id, workSummary, workSummaryRemark }, call) => {
  const matter = step.submit(myMatters(call).need(id), { workSummary, workSummaryRemark })
  refuseUnless(!openSteps(matter).length, '请先完成全部打卡')
  checkSummary(matter)
})

serve(api.abandonTripMatters, maker, ({ id }, call) => void step.discard(myMatters(call).need(id)))

/** Plays the AI model. */
const startCheck = slowWork<{ id: number }>('tripMatterCheck', 5, ({ id }) => {
  const matter = tripMatters.get(id)!
  const gaps = [
    ...openSteps(matter).map(one => `尚未完成${one.signUpName}打卡`),
    ...(matter.workSummaryRemark ? [] : ['尚未填写工作小结']),
  ]
  const lines = [`${namesOf(matter).matterTypeName}：${matter.extCode1 || matter.workBrief}`, ...gaps]
  const summary = `**${gaps.length ? '有待完善' : '检测通过'}**\n\n${lines.map(line => `- ${line}`).join('\n')}`
  tripMatters.update(id, { aiDetectionRemark: JSON.stringify({ summary }) })
})

serve(api.checkTripWorkMatters, maker, ({ id }, call) => {
  const matter = myMatters(call).need(id)
  refuseUnless(!api.isFinal(matter), over)
  if (matter.aiDetectionRemark !== 'PENDING') startCheck({ id: matter.id })
  const { aiDetectionRemark } = tripMatters.update(matter.id, { aiDetectionRemark: 'PENDING' })
  return { aiDetectionRemark }
})
