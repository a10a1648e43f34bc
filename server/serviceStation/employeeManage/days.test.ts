/*
 * Plays service-station staff, approvers and travellers against the real handlers, and checks both
 * what they return and the exact text of what they refuse. Most tests run the same way: a person
 * opens a day, takes its id, then clocks in, plans or applies with it, and `refusal` turns the
 * outcome into a text that is `taken` on success. Time is part of the input, so the tests move the
 * server's clock themselves, and the order of those moves matters. Where a step needs somebody
 * else's decision, the test decides the approval and then looks at the to-dos that are left.
 */
import { uniq } from 'es-toolkit'
import { beforeEach, expect, test } from 'vitest'
import { initiatorWithdraw } from '@/api/workflow/audit'
import * as trip from '@/api/office/trip'
import { getRealTimePosition, startLocationSwitch, uploadLocation } from '@/api/positionReports'
import * as api from '@/api/serviceStation/employeeManage'
import * as visits from '@/api/serviceStation/visitPlan'
import { waitingApprovals } from '@server/core/approvals'
import { demoClocks } from '@server/clockIn/clocks'
import { cast } from '@server/core/cast'
import { now, setClock } from '@server/core/clock'
import { salesMarket } from '@server/marketing/salesCustomers'
import { tripMatters } from '@server/office/trip/records'
import { policies, rightsCustomers } from '@server/serviceStation/myCustomer'
import { stationStaff } from '@server/stations/cast'
import { decideApproval, person, refusal, refused, todosOf } from '@server/testing'
import { clockSteps, days } from './records'

const [lin, other, chen] = [cast.serviceAdvisor, cast.namesake, cast.salesperson].map(person)
/**
 * Sent with the clock-ins. The photo is needed, since `submitSignClock` refuses a clock-in without
 * one.
 */
const spot = {
  area: '330106',
  longitude: 120,
  latitude: 30,
  address: '西园路',
  additionalAddress: '',
  picList: ['a.png'],
}
const device = { mac: '', deviceId: '', deviceModel: '', osType: 1, osVersion: '', appVersion: '' }
const first = { pageNum: 1, pageSize: 10 }
/** The clock-out that somebody has forgotten, and makes up for. */
const forgotten = {
  ...spot,
  clockTime: '2026-12-16 18:00:00',
  signUpType: 'CALENDAR',
  signUpConfigId: 2,
  compensateDate: '2026-12-16',
  reason: '没有信号',
}
// Eight on a Wednesday: late enough for a day's first clock-in, which is refused before five.
beforeEach(() => setClock('2026-12-16 08:00'))

test('a day takes its clocks in order, and until five the next morning', async () => {
  // Opening the day comes first, because a clock-in names its day by this id.
  const { id } = await lin(api.initCalendar, {})
  const clock = (signUpConfigId: number) =>
    refusal(lin(api.submitSignClock, { ...spot, signUpType: 'CALENDAR', busiId: id!, signUpConfigId }))
  // The array awaits its items one after another, so the order here is the order of the clock-ins.
  // Step 2 is refused at first only because step 1 is still missing.
  expect([await clock(2), await clock(1), await clock(1), await clock(2)]).toEqual([
    '请先打上班卡',
    'taken',
    '请勿重复打卡',
    'taken',
  ])
  setClock('2026-12-17 04:59')
  // A second clock-out replaces the first, so the day still has two clocks. From 08:00 to 04:59
  // are 20 hours and 59 minutes, which is 20.98.
  expect(await clock(2)).toBe('taken')
  expect(await lin(api.initCalendar, { createDate: '2026-12-16' })).toMatchObject({
    workDurationString: '20.98',
    scSignUpResponseList: [{}, {}],
  })
  // Five o'clock itself already belongs to the next day.
  setClock('2026-12-17 05:00')
  expect(await clock(2)).toBe('该日期已不能打卡')
})

// Seconds don't count: 08:00 to 15:58 is 7.97 hours and 08:00 to 16:00 is 8. With the seconds, the
// results would be 7.96 and 7.99.
test.each([
  ['15:58:00', '7.97'],
  ['16:00:10', '8'],
])('a day from 8:00:40 to %s has %s hours', async (end, hours) => {
  const { id } = await lin(api.initCalendar, {})
  // The clocks are written straight into the day, because a clock-in through the API would get the
  // server's time and not these seconds.
  const clocks = demoClocks(clockSteps.CALENDAR, '2026-12-16', ['', '']).map((clock, nth) => ({
    ...clock,
    time: `2026-12-16 ${['08:00:40', end][nth]}`,
  }))
  days.update(id!, { clocks })
  expect(await lin(api.initCalendar, {})).toMatchObject({ workDurationString: hours })
})

test('a demo trip has met whom the register names at its customer', async () => {
  const met = tripMatters.all().map(one => [one.extCode1, one.contactName, one.contactPhone])
  // Without this, an empty list would let the loop below pass without checking anything.
  expect(met).not.toEqual([])
  for (const [param, ...contact] of met) {
    const [found] = await chen(trip.getCustomerList, { ...first, type: '1', param })
    expect([found.attribute4, found.attribute3]).toEqual(contact)
  }
})

test('a traveller finds the customers of his own book first, and nobody else does', async () => {
  // Asks for the first ten only, so a name has to stand near the front to be found.
  const names = async (who: typeof chen) =>
    (await who(trip.getCustomerList, { ...first, type: '1' })).map(one => one.attribute1)
  const own = salesMarket.customers.find(one => one.accountId === cast.salesperson.memberId)!
  // The new name is one that can be told from the other customers, so finding it proves that his
  // own book was read.
  salesMarket.customers.update(own.id, { name: '今早新建的车队' })
  expect(await names(chen)).toContain('今早新建的车队')
  expect(await names(person(cast.factoryClerk))).not.toContain('今早新建的车队')
})

test("nobody's hours are missing at a weekend or on a holiday that keeps its date", async () => {
  // The calendar leaves out days after today, so on 5 January it has five entries. Friday is New
  // Year's Day, then comes the weekend, and Monday and Tuesday are work days.
  setClock('2027-01-05 10:00')
  const calendar = await lin(api.getCalendarInfo, { createDate: '2027-01-01' })
  expect(calendar.map(one => one.vacationFlag)).toEqual([1, 1, 1, 0, 0]) // from Friday to Tuesday
})

test('a leave counts until it is stopped', async () => {
  const { id: calendarId } = await lin(api.initCalendar, {})
  // A leave for a morning counts 4 hours, and only one for `ALL_DAY` counts 8.
  await lin(api.addWorkMatter, {
    ...api.blankMatter(),
    calendarId: calendarId!,
    typeName: 'VOCATION',
    subTypeName: 'MORNING',
    planStartTime: '2026-12-16 08:00:00',
    planEndTime: '2026-12-16 12:00:00',
  })
  const leave = async () =>
    (await lin(api.getCalendarInfo, { createDate: '2026-12-16' })).find(one => one.date === '2026-12-16')!
      .shrVocationString
  expect(await leave()).toBe('4')
  const [{ id }] = await lin(api.getWorkMatterList, { calendarId: calendarId! })
  await lin(api.pauseOrRestartWorkMatter, { id, status: api.matterStatus.stopped })
  // Compared as a number, so that only the amount matters and not how the text writes it.
  expect(Number(await leave())).toBe(0)
})

test("a plan becomes a matter once, which is its owner's and takes no clock-ins while stopped", async () => {
  const { list = [] } = await lin(api.getVisitPlanList, { visitPlanTime: '2026-12' })
  // Any plan that can still be converted will do. The same id is sent twice, and the second time
  // has to be refused.
  const plan = { customerVisitPlanId: list.find(one => one.status === 10)!.id }
  await lin(api.visitPlanToWorkMatter, plan)
  expect(await refusal(lin(api.visitPlanToWorkMatter, plan))).toBe('该计划已转为日程')
  const [matter] = await lin(api.getWorkMatterList, { calendarId: (await lin(api.initCalendar, {})).id! })
  const { id } = matter
  const clock = (signUpConfigId: number) =>
    refusal(lin(api.submitSignClock, { ...spot, signUpType: 'MATTER', busiId: id, signUpConfigId }))
  // The matter's first clock-in is for step 4, since a matter asks for no other step before it.
  // Only the same step twice is refused.
  expect([await clock(4), await clock(4)]).toEqual(['taken', '请勿重复打卡'])
  const voice = {
    soundType: '',
    productType: '',
    needHelp: 0,
    visitContent: '有异响',
    soundAttachmentUrls: [],
  }
  const tell = () => refusal(lin(api.addCustomerSound, { ...voice, id, customerSound: 1 }))
  expect([await tell(), await tell()]).toEqual(['taken', '该拜访已录入客户声音'])
  // Step 5 hasn't been clocked yet, so the refusal that follows can only come from the stop.
  await lin(api.pauseOrRestartWorkMatter, { id, status: 30 })
  expect(await clock(5)).toBe('该工作事项已停止')
  expect(await refusal(lin(api.addWorkMatter, { ...matter, calendarId: '', extCode2: '' }))).toBe(
    '联系人不能为空',
  )
  // Sending the matter again with another type is accepted, but it stays a customer visit.
  await lin(api.addWorkMatter, { ...matter, calendarId: '', typeName: 'VOCATION' })
  expect(await lin(api.getWorkMatterDetail, { id })).toMatchObject({ typeName: 'CUSTOMER_VISIT' })
  // For somebody else the matter doesn't exist, even if he is a namesake: ownership goes by member
  // and not by name.
  expect(await refusal(other(api.getWorkMatterDetail, { id }))).toBe('工作事项不存在')
})

// It is 08:00 on 16 December, and the matter is of the 15th. An hour ahead is refused as future,
// while ten minutes ahead gets past that check and fails on the date instead.
test.each([
  [3, '2026-12-15 09:00:00', '该次打卡已完成，无需补卡'],
  [6, '2026-12-16 09:00:00', '补卡时间不能晚于当前时间，请检查手机的日期和时间'],
  [6, '2026-12-16 08:10:00', '补卡时间不在补卡日期内'], // not refused as future, since a phone's clock may be a little ahead
  [6, '2026-12-14 12:00:00', '补卡时间不在补卡日期内'],
  [6, '2026-12-15 12:00:00', 'taken'],
])('making up step %i at %s: %s', async (signUpConfigId, clockTime, answer) => {
  const [{ id }] = await lin(api.getWorkMatterList, {
    calendarId: (await lin(api.initCalendar, { createDate: '2026-12-15' })).id!,
  })
  // `compensateDate` follows `clockTime`, so the two agree in each row, and a refused date is one
  // that differs from the matter's own.
  const form = {
    ...spot,
    signUpType: 'MATTER',
    busiId: id,
    signUpConfigId,
    compensateDate: clockTime.slice(0, 10),
    clockTime,
    reason: '忘了',
  }
  expect(await refusal(lin(api.submitCompensateCard, form))).toBe(answer)
})

test('a station plans one open month once, and makes its tasks once', async () => {
  const [{ planDetailList }] = (await lin(visits.queryVisitPlanList, first)).list
  // The dates run backwards from the 20th, so that the order of the tasks at the end can't simply
  // be the order of entry.
  const draft = {
    status: visits.planStatus.new,
    planDate: '2027-01',
    planDetailList: planDetailList.map((one, nth) => ({ ...one, planDate: `2027-01-${20 - nth}` })),
  }
  expect(await refusal(lin(visits.saveVisitPlan, draft))).toContain('当前已关闭')
  // On the 16th planning for January was still closed, and on the 26th it is open.
  setClock('2026-12-26 08:00')
  const ask = person(cast.serviceAdvisor)
  const plan = await ask(visits.saveVisitPlan, draft)
  expect(await refusal(ask(visits.saveVisitPlan, draft))).toBe('当前月份计划已存在')
  // Saving the plan again has to work even though a customer in it has just left the adviser's
  // list.
  await ask(visits.deleteMyCustomer, { id: planDetailList[0].visitCustomerId! })
  await ask(visits.saveVisitPlan, { ...draft, ...plan })
  await ask(visits.submitVisitPlanApprove, plan)
  const offered = async (who: typeof ask) =>
    (await who(visits.queryVisitPlanList, first)).list
      .find(one => one.id === plan.id)!
      .buttonList.map(one => one.handleKey)
  // While the plan waits for approval, its applicant can only withdraw it, and the manager is
  // offered nothing in this list.
  expect([await offered(ask), await offered(person(cast.stationManager))]).toEqual([['WITHDRAW'], []])
  // The planning period is over again. A plan can be withdrawn from its own page or from the
  // approval, and both ways have to refuse now.
  setClock('2027-01-16 08:00')
  const [{ id: auditId, appUrl }] = waitingApprovals()
  expect(appUrl).toBe(`/serviceStation/visitPlan/detail?id=${plan.id}`)
  await refused(ask(visits.withdrawVisitPlan, plan), /当前已关闭/)
  await refused(ask(initiatorWithdraw, { auditId, remark: '' }), /当前已关闭/)
  // The period binds the applicant but not the approver: he can still decide, and a rejected plan
  // can then be edited.
  decideApproval('2027-01', 'reject')
  expect(await offered(ask)).toEqual(['EDIT'])
  expect(await ask(visits.queryPlanDate)).toEqual({ planDate: '2027-01-20' })
  const pending = (condition = '请创建拜访任务') => todosOf(ask, condition)
  await ask(visits.saveVisitPlan, { ...draft, ...plan })
  expect(await pending('2027-01 拜访计划 被驳回')).toHaveLength(1) // the to-do stays until the plan is sent again
  await ask(visits.submitVisitPlanApprove, plan)
  expect(await pending('2027-01 拜访计划 被驳回')).toEqual([])
  // Back into the open period, since withdrawing would be refused otherwise. The plan is then sent
  // once more, to be approved this time.
  setClock('2026-12-26 08:00')
  await ask(visits.withdrawVisitPlan, plan)
  await ask(visits.submitVisitPlanApprove, plan)
  decideApproval('2027-01')
  expect(await pending()).toMatchObject([{ appUrl: '/serviceStation/visitPlan/list' }])
  // The first call makes the tasks and the second finds them made, which also settles the to-do.
  expect([
    await refusal(ask(visits.createVisitTask, plan)),
    await refusal(ask(visits.createVisitTask, plan)),
  ]).toEqual(['taken', '该计划当前不能创建拜访任务'])
  expect(await pending()).toEqual([])
  const { list } = await ask(visits.getMyVisitList, { pageNum: 1, pageSize: 100 })
  // The tasks come sorted by date, although the plan had the 20th before the 19th.
  const days = uniq(list.filter(one => one.status === visits.taskStatus.saved).map(one => one.visitDate))
  expect(days.slice(-2)).toEqual(['2027-01-19', '2027-01-20'])
  expect(days).toEqual(days.toSorted())
})

test('an automatic trip plan for a day to come becomes one matter on it', async () => {
  const rest = {
    matterTypeName: '',
    contactName: '',
    contactPhone: '',
    remarks: '',
    reminderType: '',
    syncToFeishu: false,
  }
  const plan = (planTime: string, submitDate?: string) =>
    refusal(
      chen(trip.saveTripPlan, {
        planTime,
        submitDate,
        planStartTime: `${planTime} 09:00`,
        planEndTime: `${planTime} 10:00`,
        ...rest,
        matterTypeId: 4,
        matterrSubTypeIdList: [''],
        autoConvertToMatter: 0,
      }),
    )
  // The second plan gives its own past day as `submitDate`, so the refusal has to compare with
  // today and not with that date.
  for (const past of [plan('2026-12-15'), plan('2026-12-14', '2026-12-14')])
    expect(await past).toBe('不能计划已过去的日期')
  expect(await plan('2026-12-17')).toBe('taken')
  const matters = async () =>
    (await chen(trip.initTripCalendar, { submitDate: '2026-12-17' })).workMattersDTOList.length
  // Opening the calendar of the 17th a day early must not turn the plan into a matter yet.
  expect(await matters()).toBe(0)
  setClock('2026-12-17 00:01')
  // The day is opened twice, because a conversion on opening could otherwise add the matter again.
  expect([await matters(), await matters()]).toEqual([1, 1])
})

test('the hours of reporting leave the pauses out', async () => {
  // Two stretches of 1 and 1.5 hours make 2.5. Counted from the first report to the last, it would
  // be 5.5.
  for (const hours of [
    [0, 1],
    [4, 5.5],
  ]) {
    // Each stretch starts with a new key, and that is what separates it from the one before.
    const key = await lin(startLocationSwitch, { type: 1, userId: 0, ...device })
    for (const hour of hours)
      await lin(uploadLocation, { key, longitude: 120, latitude: 30, time: now() + hour * 3_600_000 })
  }
  expect(await lin(getRealTimePosition, { type: 1, userId: 0 })).toMatchObject({ openingDuration: 2.5 })
})

test('a clock-out ends the reports of every phone, but takes what was measured before it', async () => {
  const { id } = await lin(api.initCalendar, {})
  const clock = (signUpConfigId: number) =>
    lin(api.submitSignClock, { ...spot, signUpType: 'CALENDAR', busiId: id!, signUpConfigId })
  await clock(1)
  const key = await lin(startLocationSwitch, { type: 1, userId: 0, ...device })
  const report = (time: string) =>
    refusal(lin(uploadLocation, { ...spot, key, time: Date.parse(`2026-12-16T${time}`) }))
  setClock('2026-12-16 18:00')
  await clock(2)
  setClock('2026-12-16 18:05')
  // A phone may send late: what was measured at 17:59 is taken at 18:05, because the clock-out was
  // at 18:00. What was measured after it is refused, though the key is the same.
  expect(await report('17:59')).toBe('taken')
  expect(await report('18:05')).toBe('实时定位已在别处关闭或重新开启')
})

test("a trip's day keeps its first sign-in, and an arrival isn't made again after the departure", async () => {
  const { id: calendarId } = await chen(trip.initTripCalendar, {})
  const id = await chen(trip.saveTripWorkMatters, {
    calendarId,
    planStartTime: '2026-12-16 09:00',
    planEndTime: '2026-12-16 11:00',
    matterTypeId: 3,
    matterSubTypeIdList: [31],
    contactName: '',
    contactPhone: '',
    workBrief: '',
    workSummary: '',
    workSummaryRemark: '',
  })
  const clock = (signUpType: 'CALENDAR' | 'MATTER', busiId: number, signUpConfigId: number) =>
    refusal(chen(trip.tripSignClock, { ...spot, signUpType, busiId, signUpConfigId }))
  // Unlike a station's matter, a trip takes its arrival, step 3, a second time. Only once step 5
  // is there does step 3 become fixed.
  expect([
    await clock('CALENDAR', calendarId, 1),
    await clock('CALENDAR', calendarId, 1),
    await clock('MATTER', id, 3),
    await clock('MATTER', id, 3),
    await clock('MATTER', id, 5),
    await clock('MATTER', id, 3),
  ]).toEqual(['taken', '今日已签到', 'taken', 'taken', 'taken', '后面的卡已打，不能重新打卡'])
  setClock('2026-12-17 08:30')
  expect([await clock('CALENDAR', calendarId, 2), await clock('MATTER', id, 5)]).toEqual([
    '只能为今天打卡',
    '只能为今天打卡',
  ])
})

test('a night shift makes up its last clock-in with the true time, on the day that it began', async () => {
  const { id: busiId } = await lin(api.initCalendar, {})
  setClock('2026-12-17 09:00')
  // `compensateDate` stays the 16th throughout, and only the time differs.
  const apply = (clockTime: string) =>
    refusal(lin(api.submitCompensateCard, { ...forgotten, id: '', busiId: busiId!, clockTime }))
  // The day of the 16th runs from five to five. Half past three on the 16th is before it, five on
  // the 17th is just after it, and half past three on the 17th is still inside.
  expect([
    await apply('2026-12-16 03:30:00'),
    await apply('2026-12-17 05:00:00'),
    await apply('2026-12-17 03:30:00'),
  ]).toEqual(['补卡时间不在补卡日期内', '补卡时间不在补卡日期内', 'taken'])
})

test('a refused make-up clock-in waits for its applicant in its form, until it is asked for again or a month old', async () => {
  const { id: busiId } = await lin(api.initCalendar, {})
  setClock('2026-12-17 09:00')
  const form = { ...forgotten, busiId: busiId! }
  const todos = async () => {
    const list = await todosOf(lin, '补卡申请')
    return list.map(one => one.appUrl)
  }
  await lin(api.submitCompensateCard, form)
  const [{ id }] = (await lin(api.getCompensateCardList, first)).list
  const supervisor = person(cast.supervisor)
  const [asked] = await todosOf(supervisor, '下班卡')
  expect(asked.appUrl).toMatch(`makeUpCardDetail?id=${id}`)
  expect((await supervisor(api.getCompensateCardDetail, { id })).reason).toBe('没有信号')
  decideApproval('2026-12-16 下班卡', 'reject')
  // The link carries all that the form needs to open with the refused application.
  const refused = [
    `/serviceStation/employeeManage/attendance/makeUpCard?id=${id}&type=CALENDAR&signUpConfigId=2&busiId=${busiId}&date=2026-12-16`,
  ]
  expect(await todos()).toEqual(refused)
  // The form goes without an id, so this is a second application. The first stays rejected, but it
  // is no longer the latest for this clock-in, and its to-do goes.
  await lin(api.submitCompensateCard, form)
  expect(await todos()).toEqual([])
  decideApproval('2026-12-16 下班卡', 'reject')
  expect(await todos()).toHaveLength(1)
  // A to-do needs a date later than 31 days ago. That is 17 December now, so the 16th has just
  // dropped out.
  setClock('2027-01-17 09:00')
  expect(await todos()).toEqual([])
})

// Both approvals ask for the applicant's superior, who for a station's head is at headquarters.
test("headquarters decides what a station's head plans or has forgotten to clock in, and can read it", async () => {
  const head = person(stationStaff.wenzhou.head)
  const { id: busiId } = await head(api.initCalendar, {})
  // This date suits both: planning for January is open, and a forgotten clock-out of the 16th can
  // still be made up.
  setClock('2026-12-26 08:00')
  await head(api.submitCompensateCard, { ...forgotten, busiId: busiId! })
  const pair = { rigthsCustomerId: rightsCustomers[0].customerId, strategyId: policies[0].id }
  await head(visits.addMyCustomer, pair)
  const [{ id: visitCustomerId }] = (await head(visits.queryPlanCustomerlist, first)).list
  const visit = { visitCustomerId, planDate: '2027-01-20', visitContent: '首次拜访', assistAccountList: [] }
  const { name: accountName } = head.member
  const visitor = { accountName, accountPhone: '13700130440', accountPosition: '站长' }
  const planDetailList = [{ ...visit, visitorAccountList: [visitor] }]
  const plan = await head(visits.saveVisitPlan, { status: 0, planDate: '2027-01', planDetailList })
  await head(visits.submitVisitPlanApprove, plan)

  const headquarters = person(cast.headquarters)
  const list = await todosOf(headquarters, accountName)
  // Sorted, since the order of the to-dos doesn't matter here.
  expect(list.map(one => one.bizTypeDesc).toSorted()).toEqual(['服务站拜访计划', '补卡申请'])
  expect(await headquarters(visits.queryVisitPlanDetail, plan)).toMatchObject({ planDetailList })
  const [{ id }] = (await head(api.getCompensateCardList, first)).list
  expect(await headquarters(api.getCompensateCardDetail, { id })).toMatchObject({ reason: '没有信号' })
})
