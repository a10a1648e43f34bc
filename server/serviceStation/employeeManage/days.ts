/*
 * Keeps the working days of station staff: opens a day, shows a month, takes clock-ins and stores
 * the daily summary. `submitSignClock` hands a clock-in to the day or to one of its matters, and
 * both are closed by the same rule about the day's date. The records live in `days` and `matters`,
 * which the make-up applications change too. A client opens the day first, because clock-ins and
 * summaries refer to its id.
 */
import dayjs from 'dayjs'
import { sumBy } from 'es-toolkit'
import { homeStations } from '@/api/audience'
import { clockOf, takesClocks, type SignClockRecord } from '@/api/clockIn'
import * as api from '@/api/serviceStation/employeeManage'
import { daysOfMonth, hoursOf, newClock, requestedDay, stepAmong, withClock } from '@server/clockIn/clocks'
import { isWorkDay, now, today } from '@server/core/clock'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { endReporting } from '@server/shell/positionReports'
import { clockSteps, dayAt, days, ensureDay, matters, myDays, myMatters } from './records'

const choices = (...texts: string[]) => texts.map((answerValue, sortNum) => ({ answerValue, sortNum }))
const questions: api.SummaryQuestion[] = [
  {
    id: 1,
    questionText: '今日工作完成情况',
    questionType: 'SINGLE_CHOICE',
    isMandatory: true,
    answerList: choices('全部完成', '部分完成', '未完成'),
  },
  { id: 2, questionText: '今日工作总结', questionType: 'TEXT', isMandatory: true, answerList: [] },
  { id: 3, questionText: '需要的支持', questionType: 'TEXT', isMandatory: false, answerList: [] },
]

serve(api.initCalendar, homeStations, ({ createDate }, call) => {
  const { id, clocks, answers } = ensureDay(call.member.id, requestedDay(createDate))
  return {
    id,
    scSignUpResponseList: clocks,
    workSummaryItemList: answers,
    workDurationString: String(hoursOf(clocks)),
  }
})

/** The hours of leave on a day. */
const leaveOn = (calendarId?: number) =>
  sumBy(
    matters
      .where('calendarId', calendarId)
      .filter(one => one.typeName === 'VOCATION' && one.status < api.matterStatus.stopped),
    ({ subTypeName }) => (subTypeName === 'ALL_DAY' ? 8 : 4),
  )

serve(api.getCalendarInfo, homeStations, ({ createDate }, { member }) =>
  daysOfMonth(createDate)
    .filter(date => date <= today())
    .map(date => {
      // A date may have no day, and then it counts 0 hours worked.
      const day = dayAt(member.id, date)
      return {
        date,
        vacationFlag: Number(!isWorkDay(date)),
        shrVocationString: String(leaveOn(day?.id)),
        workDurationString: String(hoursOf(day?.clocks ?? [])),
      }
    }),
)

serve(api.getClockConfig, homeStations, ({ signUpType }) => clockSteps[signUpType])
serve(api.getUserSignUpInfo, homeStations, (_, call) => dayAt(call.member.id, today())?.clocks ?? [])

const refuseClosedDay = ({ date }: { date: string }) =>
  refuseUnless(takesClocks(date, now()), '该日期已不能打卡')

function clockDay(sent: SignClockRecord, call: Call) {
  const day = myDays(call).need(sent.busiId)
  const [start] = clockSteps.CALENDAR
  const step = stepAmong(clockSteps.CALENDAR, sent.signUpConfigId)
  refuseClosedDay(day)
  // Only the first step is bound to the date itself, from 05:00 on. A clock-out may still come
  // after midnight, and may be repeated: the later one replaces the earlier.
  if (step === start) {
    refuseUnless(!day.clocks.length, '请勿重复打卡')
    refuseUnless(day.date === today() && dayjs(now()).hour() >= 5, '上班卡需在当天05:00之后打卡')
  } else refuseUnless(day.clocks.length, `请先打${start.signUpName}`)
  days.update(day.id, { clocks: withClock(day.clocks, newClock(step, sent)) })
  // Clocking out also ends the reporting of positions, for the user and so on all his phones.
  if (step !== start) endReporting(call.user.id)
}

function clockMatter(sent: SignClockRecord, call: Call) {
  const { id, calendarId, status, clocks } = myMatters(call).need(sent.busiId)
  const step = stepAmong(clockSteps.MATTER, sent.signUpConfigId)
  // A matter closes with the day it belongs to, whatever its own planned times are.
  refuseClosedDay(days.get(calendarId)!)
  refuseUnless(status < api.matterStatus.stopped, '该工作事项已停止')
  // A forgotten clock-in doesn't keep people from the next ones: it is made up later.
  refuseUnless(!clockOf(clocks, step.id), '请勿重复打卡')
  // Any clock-in puts the matter under way, so it has to come after the check that it isn't
  // stopped.
  matters.update(id, { status: api.matterStatus.underWay, clocks: withClock(clocks, newClock(step, sent)) })
}

serve(api.submitSignClock, homeStations, (sent, call) => {
  refuseUnless(sent.picList?.length, '请上传水印照片')
  if (sent.signUpType === 'CALENDAR') clockDay(sent, call)
  else clockMatter(sent, call)
  return true
})

serve(api.getWorkSummaryConfig, homeStations, () => questions)
serve(api.addWorkSummary, homeStations, ({ calendarId, itemList }, call) => {
  const day = myDays(call).need(calendarId)
  refuseUnless(day.date <= today(), '还不能填写该日期的工作总结')
  // A summary is final once sent. It may come late, for a day that is past, but not ahead of its
  // day.
  refuseUnless(!day.answers.length, '该日期的工作总结已提交')
  refuseWrong(api.answersChecks(questions, itemList))
  days.update(day.id, { answers: itemList })
  return true
})
