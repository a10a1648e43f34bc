import { delay } from 'es-toolkit'
import { expect, onTestFinished, test, vi } from 'vitest'
import {
  getVisitPlanList,
  initCalendar,
  staffPlanStatus,
  submitSignClock,
} from '@/api/serviceStation/employeeManage'
import { simulate } from '@/device/platform'
import MonthCalendar from '@/kit/form/MonthCalendar.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { pressBack } from '@/runtime/stack'
import { LocationService } from '@/services/positionReports'
import { mountPage, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { inDays, today } from '@server/core/clock'
import { days, matters } from '@server/serviceStation/employeeManage/records'
import { intercept, loseAnswer, signInAs } from '@server/testing'
import StaffPage from '@/areas/serviceStation/employeeManage/index.vue'
import Matter from './addWorkMatter.vue'
import WorkDay from './WorkDay.vue'

test('a day keeps its summary through a look at another one, to which a new matter then goes', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(WorkDay)
  const summary = () => vi.waitUntil(() => page.find<HTMLTextAreaElement>('textarea').element)
  const turnTo = (day: string) => page.findComponent(MonthCalendar).vm.$emit('update:modelValue', day)
  await summary()
  await page.get('textarea').setValue('库存已盘')
  const yesterday = inDays(-1)
  turnTo(yesterday)
  const { id } = await initCalendar({ createDate: yesterday })
  await page.tap('添加事项')
  await expect
    .poll(() => testRouter.currentRoute.value.query)
    .toEqual({ calendarId: String(id), date: yesterday })
  turnTo(today())
  await expect.poll(async () => (await summary()).value).toBe('库存已盘')
})

test("the answers of a day's summary name their questions, and have no ids yet", async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(WorkDay)
  let sent: object[] = []
  intercept((url, { body }) => {
    if (url.includes('add-summary')) sent = JSON.parse(String(body)).itemList
  })
  await vi.waitUntil(() => page.find('textarea').exists())
  await page.get('textarea').setValue('库存已盘')
  for (const row of page.findAll('[role=radiogroup]')) await row.get('[role=radio]').trigger('click')
  await page.tap('提交总结')
  await expect.poll(() => sent).not.toEqual([])
  for (const answer of sent) {
    expect(answer).toMatchObject({ questionId: expect.any(Number), status: 0 })
    expect(answer).not.toHaveProperty('id')
  }
})

const night = '2026-12-16'
const nextDay = '2026-12-17'
test.each([
  ['one that is still open', ['08:00'], night],
  ['one that ended after midnight', ['08:00', '24:10'], night],
  ['one that ended before', ['08:00', '18:00'], nextDay],
  ['none', [], nextDay],
])('in the small hours the page shows the day of a shift that went on: %s', async (_, clocks, shown) => {
  vi.setSystemTime(`${night}T07:00`)
  await signInAs(cast.serviceAdvisor)
  const { id } = await initCalendar({})
  const leftOpen = await mountPage(WorkDay)
  const isOn = (page: typeof leftOpen, day: string) =>
    expect.poll(() => page.findComponent(MonthCalendar).props('modelValue')).toBe(day)
  for (const [index, time] of clocks.entries()) {
    const [hour, minute] = time.split(':')
    vi.setSystemTime(new Date(2026, 11, 16, Number(hour), Number(minute)))
    const spot = { area: '330106', longitude: 120, latitude: 30, address: '', additionalAddress: '' }
    const clock = { signUpType: 'CALENDAR' as const, busiId: id!, signUpConfigId: index + 1 }
    await submitSignClock({ ...spot, ...clock, picList: ['a'] })
  }
  await isOn(leftOpen, night)
  vi.setSystemTime(`${nextDay}T00:30`)
  await switchApps() // to the camera
  await isOn(leftOpen, shown)

  const opened = await mountPage(WorkDay)
  await isOn(opened, shown)
  await opened.shows(shown === night ? '下班打卡' : '上班打卡')
  vi.setSystemTime(`${nextDay}T05:00`)
  await switchApps()
  await isOn(opened, nextDay)
})

test('a summary that is being written at midnight keeps its day on the page', async () => {
  vi.setSystemTime(`${night}T23:58`)
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(WorkDay)
  const field = await vi.waitUntil(() => page.findAll('textarea')[0])
  await field.setValue('库存已盘')
  vi.setSystemTime(`${nextDay}T00:01`)
  await switchApps()
  const asked = vi.fn()
  intercept(url => void (url.includes('calendar/init') && asked()))
  await switchApps()
  await expect.poll(() => asked).toHaveBeenCalled()
  expect(page.findComponent(MonthCalendar).props('modelValue')).toBe(night)
  expect(page.get('textarea').element.value).toBe('库存已盘')
})

test('a summary that is being written outlives a look at the plans, from which the day gets a new matter', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(StaffPage)
  const field = () => vi.waitUntil(() => page.findAll('textarea')[0])
  await (await field()).setValue('库存已盘')
  await page.tap('拜访计划')
  await page.shows('转今日日程')
  const { list = [] } = await getVisitPlanList({ visitPlanTime: today().slice(0, 7) })
  const { customerName } = list.findLast(one => one.status === staffPlanStatus.waiting)!
  await page.tap('转今日日程')
  await page.tap('日程管理')
  expect((await field()).element.value).toBe('库存已盘')
  await page.shows(customerName)
})

test('a second clock-out that is being made at midnight keeps its day on the page, and its photo', async () => {
  vi.setSystemTime(`${night}T18:00`)
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(cast.serviceAdvisor)
  const { id } = await initCalendar({})
  const spot = { area: '330106', longitude: 120, latitude: 30, address: '', additionalAddress: '' }
  for (const signUpConfigId of [1, 2])
    await submitSignClock({ ...spot, signUpType: 'CALENDAR', busiId: id!, signUpConfigId, picList: ['a'] })
  vi.setSystemTime(`${night}T23:58`)
  const page = await mountPage(WorkDay)
  await page.tap('下班打卡')
  const grid = await vi.waitUntil(() => page.findAllComponents(PhotoGrid)[0])
  grid.props('photos')!.push({ url: 'b' })
  vi.setSystemTime(`${nextDay}T00:01`)
  await switchApps()
  await switchApps()
  expect(page.findComponent(MonthCalendar).props('modelValue')).toBe(night)
  expect(page.getComponent(PhotoGrid).props('photos')).toEqual([{ url: 'b' }])
})

test("positions are reported between the day's two clock-ins", async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  onTestFinished(() => LocationService.stopService())
  vi.setSystemTime(`${night}T08:00`)
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(WorkDay)
  for (const [name, status] of [
    ['上班打卡', 'ON'],
    ['下班打卡', 'OFF'],
  ]) {
    await page.shows(name)
    await page.tap(name)
    const grid = await vi.waitUntil(() => page.findAllComponents(PhotoGrid)[0])
    grid.props('photos')!.push({ url: 'a' })
    await page.tap('确认')
    await expect.poll(() => LocationService.checkService().status).toBe(status)
  }
})

test('the place of a meeting needs no label', async () => {
  await signInAs(cast.serviceAdvisor)
  const meeting = { id: 1, typeName: 'MEETING', extCode1: '二号会议室', status: 10 }
  intercept(url => (/matters\/list/.test(url) ? Response.json([meeting]) : undefined))
  const page = await mountPage(WorkDay)
  await page.shows('二号会议室')
  expect(page.text()).not.toContain('undefined')
})

test('what a customer says is recorded for the one who is saved, not for one who is being typed', async () => {
  const { id: memberId } = await signInAs(cast.serviceAdvisor)
  const { id, extCode1, extCode2, customerId } = matters.find(
    one => one.memberId === memberId && !one.workId,
  )!
  const page = await mountPage(Matter, { id: String(id) })
  const contact = await vi.waitUntil(() => page.findAll('input').find(one => one.element.value === extCode2))
  await contact.setValue('别人')
  const voice = await vi.waitUntil(() => page.row('客户声音'))
  await voice.trigger('click')
  const handed = { id: String(id), visitName: extCode2, customerName: extCode1, customerId }
  await expect.poll(() => testRouter.currentRoute.value.query).toEqual(handed)
})

test.each([
  ['holds back', 0, true],
  ['no longer holds back', -2, false], // not -1: until five in the morning, yesterday's matter takes its summary
])('a missing summary %s who leaves a matter of the day %i days from now', async (_, days, stays) => {
  const { id: memberId } = await signInAs(cast.engineer)
  const { id } = matters.find(one => one.memberId === memberId && one.clocks.length === 4)!
  matters.update(id, { workSummaryRemark: '' })
  const page = await mountPage(Matter, { id: String(id), date: inDays(days) })
  await page.shows('结束卡')
  expect(pressBack()).toBe(stays)
})

test('a saved matter doesn’t ask for its type while the names of the types are on their way', async () => {
  const { id: memberId } = await signInAs(cast.serviceAdvisor)
  const { id, extCode2 } = matters.find(one => one.memberId === memberId && Boolean(one.extCode2))!
  intercept(url => (/dictionary/.test(url) ? new Promise(() => {}) : undefined))
  const page = await mountPage(Matter, { id: String(id) })
  await vi.waitUntil(() => page.findAll('input').some(one => one.element.value === extCode2))
  expect(page.text()).not.toMatch(/请选择(工作项|拜访)类型/)
})

test.each([
  ['03:00', true],
  ['05:00', false],
])('at %s the page says that a wrong clock of the phone may hold up the day: %s', async (time, isTold) => {
  vi.setSystemTime(`2026-12-16T${time}`)
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(WorkDay)
  await page.shows('上班打卡')
  expect(page.text().includes('如果手机的时间或时区不对')).toBe(isTold)
})

test('the two clock-ins of a day have their names where the server only tells the ids of their steps', async () => {
  const { id: memberId } = await signInAs(cast.serviceAdvisor)
  const { id, date, clocks } = days.find(one => one.memberId === memberId && one.clocks.length === 2)!
  days.update(id, { clocks: clocks.map(one => ({ ...one, signUpName: '' })) })
  const page = await mountPage(WorkDay)
  page.findComponent(MonthCalendar).vm.$emit('update:modelValue', date)
  await page.shows(/上班卡 \d.*下班卡 \d/s)
})

test('who clocks in before the steps have come need not tap again', async () => {
  vi.setSystemTime('2026-12-16T08:00')
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(cast.serviceAdvisor)
  let arrive = () => {}
  intercept(async url => {
    if (url.includes('sign-up-config')) await new Promise<void>(resolve => (arrive = resolve))
  })
  const page = await mountPage(WorkDay)
  await expect.poll(() => page.texts('button')).toContain('上班打卡')
  await page.tap('上班打卡')
  await expect.poll(() => page.text()).not.toContain('获取定位信息')
  arrive()
  await page.shows('上传水印照片')
})

test('the page is covered while a clock-in finds its place, and until the day shows it', async () => {
  vi.setSystemTime('2026-12-16T08:00')
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(WorkDay)
  const waits: string[] = []
  intercept(async url => {
    const [wait] = /PositionRegeo|calendar\/init/.exec(url) ?? []
    if (!wait) return
    await delay(20)
    if (document.querySelector('.feedback-mask')) waits.push(wait)
  })
  await page.tap('上班打卡')
  const grid = await vi.waitUntil(() => page.findAllComponents(PhotoGrid)[0])
  grid.props('photos')!.push({ url: 'b' })
  await page.tap('确认')
  await page.shows('下班打卡')
  expect(waits).toEqual(['PositionRegeo', 'calendar/init'])
})

test('who came in time still has when he adds to his clock-in after a lost answer', async () => {
  vi.setSystemTime('2026-12-16T07:59')
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  const { id: memberId } = await signInAs(cast.serviceAdvisor)
  const page = await mountPage(WorkDay)
  const clocks = () => days.find(one => one.memberId === memberId && one.date === today())!.clocks
  await expect.poll(() => page.texts('button')).toContain('上班打卡')
  await page.tap('上班打卡')
  const grid = await vi.waitUntil(() => page.findAllComponents(PhotoGrid)[0])
  grid.props('photos')!.push({ url: 'b' })
  loseAnswer(new RegExp(submitSignClock.path))
  await page.tap('确认')
  await expect.poll(clocks).toHaveLength(1)
  vi.setSystemTime('2026-12-16T08:02')
  await page.get('[placeholder="补充说明，非必填项"]').setValue('东门')
  await page.tap('确认')
  await page.shows('请勿重复打卡')
  expect(clocks()).toMatchObject([{ time: expect.stringContaining('07:59') }])
})
