import { flushPromises, type VueWrapper } from '@vue/test-utils'
import dayjs from 'dayjs'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick, type Component } from 'vue'
import { unanswered, type Id } from '@/api/customerBook'
import { salesBook } from '@/api/marketing/crm'
import { queryMyDailyReport, salesVisitApi as api, saveMyDailyReport } from '@/api/marketing/visits'
import type { VisitSave } from '@/api/visits'
import { simulate } from '@/device/platform'
import PainPointCards from '@/features/customerBook/cards/PainPointCards.vue'
import { newContact } from '@/features/customerBook/customerForm'
import { results } from '@/features/customerBook/results'
import AddressModule from '@/features/visits/cards/AddressModule.vue'
import VisitEnd from '@/features/visits/cards/VisitEnd.vue'
import VisitMiddlewayClock from '@/features/visits/cards/VisitMiddlewayClock.vue'
import FlatVisit from '@/features/visits/earlier/FlatVisit.vue'
import { provideVisitMarket } from '@/features/visits/market'
import { salesVisits } from '@/features/visits/markets/sales'
import PlaceRows from '@/features/visits/rows/PlaceRows.vue'
import IntentionRows from '@/features/visits/cards/IntentionRows.vue'
import { addContactSuccess, queryContactSuccess } from '@/features/visits/useNewContact'
import { emptyIntention } from '@/features/visits/visitRecord'
import Replacement from '@/areas/marketing/crm/visit/addReplacementCard/index.vue'
import VisitList from '@/areas/marketing/crm/visit/index.vue'
import DailyReport from '@/areas/marketing/crm/visit/visitingDailyReports.vue'
import { uploadsOf } from '@/kit/form/useUploads'
import DateRow from '@/kit/form/DateRow.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import DateSheet from '@/kit/sheets/DateSheet.vue'
import { endApp, lookElsewhere, mountPage, startAnew, switchApps, testRouter } from '@/testing/page'
import { pressBack } from '@/runtime/stack'
import { resendNotes } from '@/services/lateNotes'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { customerWith } from '@server/marketing/customerBook/customers'
import { mergeInto } from '@server/marketing/customerBook/merging'
import { makeResponsible } from '@server/marketing/customerBook/rights'
import { reports } from '@server/marketing/dailyReports'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesVisits as stored } from '@server/marketing/salesVisits'
import { allAnswered, breakDown, intercept, loseAnswer, person, signInAs } from '@server/testing'
import { getCommonTime } from '@/utils/getCommonTime'
import AddVisit from './add.vue'
import VersionTwo from './detail.vue'
import VersionThree from './index.vue'
import ReturnRecord from './returnRecord.vue'

beforeEach(() => signInAs(cast.salesperson))

const contactInfos = [{ name: '钱卫东', phone: '13705711111' }]
const fleet = { customerCate: 2, name: '路边车队', contactInfos }

async function show(view: Component, query: Record<string, string | number>) {
  const page = await mountPage(view, query as Record<string, string>)
  const find = (selector: string, text: string) =>
    vi.waitUntil(() => page.findAll(selector).findLast(one => one.text().includes(text)))
  async function tap(text: string, selector = 'button') {
    await (await find(selector, text)).trigger('click')
    await flushPromises()
  }
  return {
    page,
    find,
    tap,
    sees: (text: string) => expect.poll(() => document.body.textContent).toContain(text),
  }
}

/** A visit of this type that has got to its customer. */
async function started(visitType: number, report: Partial<VisitSave> = {}) {
  const customerId = visitType === 5 ? undefined : (await salesBook.addCustomer(fleet)).id
  const id = await api.newAddVisit({
    visitType,
    version: 3,
    customerId,
    intervieweeName: '钱卫东',
    address: { address: '江南大道1号', actTime: getCommonTime() },
    goalList: [{ goal: '回款跟进' }],
    planResult: '回访',
  })
  if ([1, 5].includes(visitType)) await api.newVisitDepart({ id })
  if (visitType !== 2) await api.newVisitStart({ id })
  await api.newVisitUpdate({ ...report, id })
  return { id, customerId: customerId! }
}

/** Enters on the open page how many trucks the customer wants. */
function wantTrucks(page: VueWrapper, buyNum: string) {
  const { intention } = page.getComponent(IntentionRows).props()
  intention.predictBuyTime = '2030-05'
  const truck = { predictBuyCarId: 'A', predictBuyCarName: '牵引车', buyNum }
  Object.assign(intention.intentionTruckRef[0], truck)
}

async function hotlineVisit() {
  const { data } = await api.visitList({ is400: '1', status: 1, pageNum: 1, pageSize: 1 })
  return api.newVisitDetail({ id: data.list[0].id })
}

test('a lead visit is planned on its own page', async () => {
  await show(AddVisit, { visitType: 6 })
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/marketing/crm/xiansuo/createVisit')
})

test('a visit that the daily report asks for is planned from the next working day on', async () => {
  const { tap, sees } = await show(DailyReport, {})
  await sees('下个工作日计划')
  await tap('添加拜访')
  await tap('线下拜访', '[role=option]')
  const { nextWorkDate } = (await queryMyDailyReport({ queryDate: dayjs().format('YYYY-M-D') }))!
  await expect.poll(() => testRouter.currentRoute.value.query.start).toBe(`${nextWorkDate} 09:00`)
  const { page } = await show(AddVisit, { visitType: 1, start: `${nextWorkDate} 09:00` })
  expect(page.findComponent(DateSheet).props('start')).toBe(dayjs(`${nextWorkDate} 09:00`).valueOf())
})

test('the goal "其他" stays as it is where it has no text box', async () => {
  const { tap, find } = await show(AddVisit, { visitType: 1 })
  await tap('目的', '.row')
  await tap('其他', '[role=option]')
  await tap('确认')
  expect((await find('.row', '目的')).text()).toBe('目的其他')
})

test('what keeps a visit from its end is marked in the form', async () => {
  const { id } = await started(1)
  const { page, tap } = await show(VersionThree, { id: String(id) })
  await tap('拜访结束')
  expect(page.texts('[data-wrong] .label')).toEqual(['活动内容'])
})

test('a check-in that is done is folded above what is still to be filled in', async () => {
  const { id } = await started(1)
  const { page, tap } = await show(VersionThree, { id })
  await page.shows('开始打卡')
  expect(page.row('开始详细地址')).toBeUndefined()
  await tap('展开')
  expect(page.row('开始详细地址')).toBeDefined()
})

test.each(['', '0'])('of a wanted model, the quantity "%s" is marked, and not the model', async buyNum => {
  const { id } = await started(1, { nextVisit: 0, isWeight: 1 })
  const { page, tap } = await show(VersionThree, { id })
  await tap('有意向')
  wantTrucks(page, buyNum)
  await tap('保存')
  await expect.poll(() => page.texts('[data-wrong] .label')).toEqual(['需求台数'])
})

test('a call, which needs somebody to be called, can have another contact but not none', async () => {
  const { id } = await started(2)
  const { page, find } = await show(VersionThree, { id: String(id) })
  expect((await find('.row', '联系人')).text()).toContain('钱卫东')
  expect(page.findAll('.row [aria-label=清除]')).toHaveLength(0)
})

test.each([
  [2, { planResult: '谈换电', intervieweeName: '钱卫东', goalList: [] }],
  [4, { goalList: [{ goal: '内部会议' }] }],
  [5, { goalList: [{ goal: '初次建立联系' }] }],
])('a visit of type %i is planned with what its page asks for, and no more', async (visitType, outcome) => {
  simulate({ position: { longitude: 120.2, latitude: 30.2 } })
  if (visitType === 2) {
    const place = { province: '33', provinceName: '浙江省', address: '织里路1号' }
    const { id } = await salesBook.addCustomer({ ...fleet, ...place })
    results.selectdCeneCustomer.set({ id: Number(id) })
  }
  const { page, tap, sees } = await show(AddVisit, { visitType })
  await page.findComponent(DateRow).setValue(getCommonTime())
  if (visitType === 2) {
    await tap('联系人', '.row')
    await tap('钱卫东', '[role=option]')
    await page.findAll('textarea').at(-1)!.setValue('谈换电')
  }
  if (visitType === 4) {
    await expect.poll(() => page.get('textarea').element.value).toBeTruthy()
    await tap('目的', '.row')
    await tap('内部会议', '[role=option]')
    await tap('确认')
  }
  await tap('保存')
  await sees('拜访创建成功')
  expect(stored.visits.all().at(-1)).toMatchObject({ visitType, ...outcome })
})

test('a visit is planned to a company under its own name, not that of its contact', async () => {
  const { id } = await salesBook.addCustomer(fleet)
  const record = await salesBook.companyDetail({ id })
  intercept(url =>
    url.includes(`companyDetail?id=${id}`)
      ? Response.json({ ...record, orgName: '路边物流有限公司' })
      : undefined,
  )
  results.selectdCeneCustomer.set({ id })
  const { page } = await show(AddVisit, { visitType: 1 })
  await expect.poll(() => page.row('客户名称').text()).toContain('路边物流有限公司')
})

test('an unfinished hotline order opens on the page of its own version', async () => {
  const { id, customerId } = await hotlineVisit()
  results.selectdCeneCustomer.set({ id: Number(customerId) })
  const { page, tap, sees } = await show(AddVisit, { visitType: 1 })
  await expect.poll(() => page.get('textarea').element.value).not.toBe('')
  await page.findComponent(DateRow).setValue(getCommonTime())
  await tap('目的', '.row')
  await tap('试驾邀约', '[role=option]')
  await tap('确认')
  await tap('保存')
  await sees('未完成的400工单')
  await tap('前往拜访')
  await expect
    .poll(() => testRouter.currentRoute.value.fullPath)
    .toBe(`/marketing/crm/visit/detail/detail?id=${id}`)
})

test('a visit whose answer got lost stays when its plan is back after a restart, and becomes that of another customer', async () => {
  const district = { province: '33', provinceName: '浙江省', city: '3302', cityName: '宁波市' }
  const place = { ...district, area: '330206', areaName: '北仑区', address: '织里路1号' }
  const customers = await Promise.all(
    ['甲车队', '乙车队'].map(name => salesBook.addCustomer({ ...fleet, ...place, name })),
  )
  const before = stored.visits.all().length
  loseAnswer(/newAddVisit/)
  for (const { id } of customers) {
    const { page, tap } = await show(AddVisit, { visitType: 1 })
    results.selectdCeneCustomer.set({ id: Number(id) })
    await lookElsewhere()
    await page.findComponent(DateRow).setValue(getCommonTime())
    if (!page.text().includes('试驾邀约')) {
      await tap('目的', '.row')
      await tap('试驾邀约', '[role=option]')
      await tap('确认')
    }
    await tap('保存')
    if (id !== customers[0].id) await tap('确定') // sends the next visit, though the former may be stored
    await endApp()
  }
  const added = stored.visits.all().slice(before)
  expect(added.map(one => one.customerId)).toEqual(customers.map(one => one.id))
})

test('a cold visit whose answer got lost stays when the app is started anew, and the next one planned over it', async () => {
  const before = stored.visits.all().length
  const times = ['2030-01-02 09:00:00', '2030-01-02 14:00:00']
  loseAnswer(/newAddVisit/)
  for (const time of times) {
    const { page, tap } = await show(AddVisit, { visitType: 5 })
    await page.findComponent(DateRow).setValue(time)
    await tap('保存')
    if (time !== times[0]) await tap('确定')
    await allAnswered()
    await startAnew()
  }
  const added = stored.visits.all().slice(before)
  expect(added.map(one => one.planAddress?.actTime)).toEqual(times)
})

test("a new visit's plan is there again after the phone has ended the app, for its own customer alone", async () => {
  const [one, other] = await Promise.all(
    ['甲车队', '乙车队'].map(name => salesBook.addCustomer({ ...fleet, name })),
  )
  const openFor = async ({ id, name }: { id: Id; name: string }) => {
    history.replaceState(null, '') // as on another page
    results.selectdCeneCustomer.set({ id: Number(id) })
    const { page, sees } = await show(AddVisit, { visitType: 2 })
    await sees(name)
    return page.findAll('textarea').at(-1)!
  }
  const [first, second] = [
    { ...one, name: '甲车队' },
    { ...other, name: '乙车队' },
  ]
  await (await openFor(first)).setValue('谈换电')
  await endApp()
  expect((await openFor(second)).element.value).toBe('')
  await endApp()
  expect((await openFor(first)).element.value).toBe('谈换电')
  await endApp() // the app starts again on the same page
  const { page } = await show(AddVisit, { visitType: 2 })
  expect(page.findAll('textarea').at(-1)!.element.value).toBe('谈换电')
})

test('so is its purpose where that has ended while the customer was being chosen', async () => {
  const { id } = await salesBook.addCustomer(fleet)
  const { tap } = await show(AddVisit, { visitType: 1 })
  await tap('目的', '.row')
  await tap('试驾邀约', '[role=option]')
  await tap('确认')
  await endApp()
  results.selectdCeneCustomer.set({ id: Number(id) })
  const { page, sees } = await show(AddVisit, { visitType: 1 })
  await sees(fleet.name)
  expect(page.text()).toContain('试驾邀约')
})

test.each([4, 5])(
  'so is the day of one without a customer, and a place that was entered (%i)',
  async visitType => {
    simulate({ position: { longitude: 120.2, latitude: 30.2 } })
    const { page } = await show(AddVisit, { visitType })
    const [time, street] = ['2030-01-02 09:00:00', '江南大道1号']
    page.getComponent(DateRow).vm.$emit('update:modelValue', time)
    const box = () => page.find('textarea')
    if (visitType === 4) {
      await expect.poll(() => box().element.value).toBeTruthy()
      await box().setValue(street)
    }
    await endApp()
    const again = await show(AddVisit, { visitType })
    await flushPromises()
    expect(again.page.getComponent(DateRow).props('modelValue')).toBe(time)
    if (visitType === 4) expect(again.page.find('textarea').element.value).toBe(street)
  },
)

test('an activity that is moved to a later start asks for its end anew', async () => {
  const { page, find } = await show(VersionThree, await started(1))
  const times = () => page.findAllComponents(DateRow).filter(one => one.text().startsWith('活动'))
  await find('.row', '活动开始时间')
  for (const [nth, time] of [
    [0, '10:00'],
    [1, '11:00'],
    [0, '12:30'],
  ] as const)
    times()[nth].vm.$emit('update:modelValue', `${getCommonTime().slice(0, 10)} ${time}:00`)
  await flushPromises()
  expect(times().map(one => one.props('modelValue'))).toEqual(['12:30', ''])
})

test('a call that was cancelled does not stand in the way of a visit to the same customer', async () => {
  const { id, customerId } = await started(2)
  const { tap } = await show(VersionThree, { id: String(id) })
  await tap('取消拜访')
  await tap('确定')
  await expect.poll(() => api.newVisitDetail({ id })).toMatchObject({ status: 4 })
  const question = { customerId, visitType: 1, targetTime: '' }
  expect(await api.checkCustomer(question)).toEqual({ customerFlag: true })
})

test('a visit by phone does not end without its planned content', async () => {
  const { tap, sees } = await show(VersionThree, await started(2, { planResult: '' }))
  await tap('拜访结束')
  await sees('请填写计划拜访内容')
})

test('the goals of the next visit outlive a reload and a look at their sheet', async () => {
  const nextVisitGoalList = [{ goal: '试驾邀约' }]
  const visit = await started(1, { nextVisit: 1, nextVisitType: 1, nextVisitGoalList })
  const { tap, find } = await show(VersionThree, visit)
  await tap('试驾邀约', '.row')
  await tap('洽谈报价', '[role=option]')
  await tap('确认')
  expect((await find('.row', '洽谈报价')).text()).toBe('目的试驾邀约,洽谈报价')
})

test('a requirement that is closed at a visit is closed for its customer, and stays there to be read', async () => {
  const truck = { predictBuyCarId: 'KT6-423', predictBuyCarName: 'KT6', buyNum: 3 }
  const intention = { ...emptyIntention(), predictBuyTime: '2027-03', intentionTruckRef: [truck] }
  const { id, customerId } = await started(3, { nextVisit: 0, buyWill: 1, intention })
  const { tap, sees, page } = await show(VersionThree, { id })
  await tap('关闭')
  await tap('关闭原因', '.row')
  await tap('预算不足', '[role=option]')
  await tap('确定')
  await tap('保存')
  await sees('编辑成功')
  expect(page.text()).toContain('关闭原因：预算不足')
  expect(customerWith(salesMarket, customerId).intentions).toMatchObject([{ demandFlag: 0 }])
})

test('a new contact is offered, and the requirement being typed stays', async () => {
  const { id, customerId } = await started(1)
  const { tap, find } = await show(VersionThree, { id })
  await tap('有意向')
  await (await find('.row', '需求台数')).get('input').setValue('7')
  await api.addContact({ customerId, contactInfos: [{ name: '孙会计', phone: '13705712222' }] })
  addContactSuccess.set({ id: customerId })
  await lookElsewhere()
  await tap('拜访对象', '.row')
  await find('[role=option]', '孙会计')
  expect((await find('.row', '需求台数')).get('input').element.value).toBe('7')
})

test("a contact who is added to a colleague's customer is handed back, since the list hides his number", async () => {
  const { id, customerId } = await started(1)
  makeResponsible(salesMarket, customerWith(salesMarket, customerId), cast.secondSalesperson.memberId)
  const { tap } = await show(VersionThree, { id })
  await tap('拜访对象', '.row')
  await tap('新增联系人')
  await expect.poll(() => testRouter.currentRoute.value.query).toMatchObject({ isOwner: '-1' })
})

test("a contact who is added while a visit to a colleague's customer is planned is handed back, for that customer alone", async () => {
  const customer = await person(cast.secondSalesperson)(salesBook.addCustomer, fleet)
  results.selectdCeneCustomer.set({ id: customer.id, phone: '' })
  const { tap, find, page } = await show(AddVisit, { visitType: 2 })
  await find('.row', fleet.name)
  await tap('联系人', '.row')
  await tap('新增联系人')
  await expect.poll(() => testRouter.currentRoute.value.query).toMatchObject({ isOwner: '-1' })
  const contact = { ...newContact(), id: 7, name: '孙会计', phone: '13705712222' }
  queryContactSuccess.set({ ...contact, customerId: customer.id })
  await lookElsewhere()
  await find('.row', '孙会计')
  expect(page.text()).toContain('13705712222')

  // A contact of another customer than the form's.
  queryContactSuccess.set({ ...contact, customerId: 1, name: '别家司机' })
  await lookElsewhere()
  expect(page.text()).not.toContain('别家司机')
})

test("a cold visit that meets a colleague's customer asks about the requirement again", async () => {
  const colleagues = await person(cast.secondSalesperson)(salesBook.addCustomer, fleet)
  const { tap, find, sees } = await show(VersionThree, { id: (await started(5)).id })
  await tap('有意向')
  results.getCustomerSuccess.set({ customerId: colleagues.id })
  await lookElsewhere()
  await sees('路边车队')
  expect((await find('button', '有意向')).attributes('aria-checked')).toBe('false')
})

test('a call that the server has not heard of is told later, with its own time', async () => {
  const { id } = await hotlineVisit()
  const recover = breakDown(/recordCall/)
  const { tap } = await show(VersionTwo, { id: id! })
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'], shouldAdvanceTime: true })
  const calledAt = getCommonTime()
  await tap('呼叫')
  recover()
  vi.setSystemTime(Date.now() + 3_600_000)
  resendNotes() // as when the user is back
  await vi.waitFor(async () => {
    const { responseTime } = await api.newVisitDetail({ id: id! })
    expect(dayjs(responseTime).diff(calledAt, 'second')).toBeLessThan(60)
  })
})

test('a second tap on "呼叫" waits for the first', async () => {
  const { id } = await hotlineVisit()
  const held: (() => void)[] = []
  intercept(url => (url.includes('recordCall') ? new Promise<void>(answer => held.push(answer)) : undefined))
  const { tap } = await show(VersionTwo, { id: id! })
  await tap('呼叫')
  await tap('呼叫')
  expect(held).toHaveLength(1)
})

test('nobody can cancel a hotline order before its customer was called', async () => {
  const { id } = await hotlineVisit()
  const { page, find } = await show(VersionTwo, { id: id! })
  await find('button', '拜访结束')
  expect(page.text()).not.toContain('取消拜访')
})

test('a visit whose goals were all taken away does not start', async () => {
  const address = { address: '江南大道1号', actTime: getCommonTime() }
  const id = await api.newAddVisit({ visitType: 4, version: 3, address, goalList: [{ goal: '内部会议' }] })
  await api.newVisitUpdate({ id, goalList: [] })
  const { tap, sees } = await show(VersionThree, { id })
  await tap('开始拜访')
  await sees('请选择拜访目的')
})

test('of an expense whose fields the server names otherwise, the daily report shows only the total', async () => {
  const data = { expenseList: [{ money: 35 }], expenseAmountSum: 35 }
  intercept(url => (url.includes('queryMyDailyReport') ? Response.json({ code: 200, data }) : undefined))
  const { page, sees } = await show(DailyReport, {})
  await sees('合计 35元')
  expect(page.text()).not.toMatch(/undefined|\D0元/)
})

test('whoever has written no report on an earlier day reads that it is too late, and else what he wrote', async () => {
  const { page, sees } = await show(DailyReport, {})
  await sees('今日总结')
  expect(page.text()).not.toContain('日报只能在')
  const turnBack = (days: number) => {
    const day = dayjs().subtract(days, 'day').format('YYYY-MM-DD')
    page.findComponent(DateSheet).vm.$emit('confirm', day)
    return day
  }
  turnBack(2)
  await sees('日报只能在当天和次日填写')
  const { memberId } = cast.salesperson
  reports.insert({ memberId, day: turnBack(3), summaryText: '两家有意向', adviceText: '' })
  await sees('两家有意向')
  expect(page.text()).not.toContain('日报只能在')
})

test('the summary of a day outlives a look at another day, also where the phone ends the app, and stays with its own', async () => {
  let { page } = await show(DailyReport, {})
  const summary = () => page.get('textarea').element.value
  const turnTo = async (day: dayjs.Dayjs) => {
    page.findComponent(DateSheet).vm.$emit('confirm', day.format('YYYY-MM-DD'))
    await page.shows(`个人日报(${day.format('M/D')})`)
    await expect.poll(() => page.find('textarea').exists()).toBe(true)
  }
  await expect.poll(() => page.find('textarea').exists()).toBe(true)
  await page.get('textarea').setValue('两家有意向')
  await turnTo(dayjs().subtract(1, 'day'))
  expect(summary()).toBe('')
  await turnTo(dayjs())
  expect(summary()).toBe('两家有意向')
  await turnTo(dayjs().subtract(1, 'day'))
  await page.get('textarea').setValue('昨天一家')
  await page.tap('保存')
  pressBack()
  await page.shows('有未保存的数据')
  await page.tap('取消')
  await endApp()
  ;({ page } = await show(DailyReport, {}))
  await expect.poll(() => summary()).toBe('两家有意向')
  await page.tap('保存')
  await endApp()
  await saveMyDailyReport({ reportDate: dayjs().format('YYYY-M-D'), summaryText: '三家', adviceText: '' })
  ;({ page } = await show(DailyReport, {}))
  await expect.poll(() => summary()).toBe('三家')
})

test('a daily report whose answer got lost stays when that of another day is saved', async () => {
  const { page, sees } = await show(DailyReport, {})
  const days = [0, 1].map(ago => dayjs().subtract(ago, 'day').format('YYYY-MM-DD'))
  loseAnswer(/saveMyDailyReport/)
  for (const day of days) {
    page.findComponent(DateSheet).vm.$emit('confirm', day)
    await sees(`个人日报(${dayjs(day).format('M/D')})`)
    await expect.poll(() => page.find('textarea').exists()).toBe(true)
    await page.get('textarea').setValue(day)
    await page.tap('保存')
  }
  await page.tap('确定') // sends again, though the first save may be stored
  await sees('保存成功')
  const stored = await Promise.all(days.map(queryDate => queryMyDailyReport({ queryDate })))
  expect(stored.map(one => one?.summaryText)).toEqual(days)
})

test('whoever has a phone that is a day ahead reads why there is no daily report for its date', async () => {
  setClock(dayjs().subtract(36, 'hour').toDate())
  const { sees } = await show(DailyReport, {})
  await sees('日期不能晚于当前时间，请检查手机的日期和时间')
})

test('a daily report that is left open overnight is that of the new day, but for what is being typed', async () => {
  vi.setSystemTime('2026-12-16 18:00')
  const { page, sees } = await show(DailyReport, {})
  await sees('个人日报(12/16)')
  vi.setSystemTime('2026-12-17 18:00')
  await switchApps()
  await sees('个人日报(12/17)')
  await vi.waitUntil(() => page.find('textarea').exists())
  await page.get('textarea').setValue('两家有意向')
  vi.setSystemTime('2026-12-18 00:10')
  await switchApps()
  expect(page.text()).toContain('个人日报(12/17)')
  await page.tap('保存')
  await sees('个人日报(12/18)')
})

test('a look at the type of an expense leaves its kind', async () => {
  const expenseContent = { item: { itemId: 2, item: '差旅费' }, childItem: { itemId: 1, item: '交通费' } }
  const visitExpenseList = [{ expenseContent, amount: 30, remark: '打车', attachments: [] }]
  const { tap, find } = await show(VersionThree, await started(1, { hasExpense: 1, visitExpenseList }))
  expect((await find('.row', '细分类型')).text()).toContain('交通费')
  await tap('费用类型', '.row')
  await tap('确认')
  expect((await find('.row', '细分类型')).text()).toContain('交通费')
})

test('a look at the times of an activity leaves them as they are', async () => {
  vi.setSystemTime('2026-12-16 10:00')
  const visitContents = { items: [], startTime: '09:00', endTime: '16:30' }
  const { tap, find } = await show(VersionThree, await started(1, { visitContents }))
  for (const [row, time] of [
    ['活动开始时间', '09:00'],
    ['活动结束时间', '16:30'],
  ]) {
    await tap(row, '.row')
    await tap('确定')
    expect((await find('.row', row)).text()).toContain(time)
  }
})

test('what a cold visit has found out before its customer was created is stored for him', async () => {
  const { id } = await started(5, { nextVisit: 0, isWeight: 1 })
  const { page, tap, sees } = await show(VersionThree, { id })
  await tap('有意向')
  wantTrucks(page, '2')
  const customer = await salesBook.addCustomer(fleet)
  results.createCustomerSuccess.set({ id: customer.id })
  await lookElsewhere()
  await sees('路边车队')
  await tap('保存')
  await sees('编辑成功')
  const { intentionResps } = await salesBook.companyDetail({ id: customer.id })
  expect(intentionResps).toMatchObject([{ predictBuyTime: '2030-05' }])
})

test('a customer who was created for a visit is there, though the phone has ended the app meanwhile', async () => {
  const { id } = await started(5)
  results.createCustomerSuccess.set({ id: (await salesBook.addCustomer(fleet)).id })
  await (await show(VersionThree, { id })).sees('路边车队')
})

test('a cold visit keeps the customer that is being chosen apart from the one that another phone has stored', async () => {
  const { id } = await started(5)
  const { sees, page } = await show(VersionThree, { id })
  await sees('创建客户')
  const chosen = await salesBook.addCustomer({ ...fleet, name: '乙车队' })
  const customerBlockReqs = [
    { category: '1', blockDesc: '排队', resolveCase: '预约', hasResolved: 0 as const },
  ]
  const { id: customerId } = await salesBook.addCustomer({ ...fleet, name: '甲车队', customerBlockReqs })
  results.createCustomerSuccess.set({ id: chosen.id })
  await lookElsewhere()
  await sees('乙车队')
  await api.newVisitUpdate({ id, customerId })
  await lookElsewhere()
  await flushPromises()
  expect(page.getComponent(PainPointCards).props('items')).toEqual([])
})

test.each([
  ['customer', cast.salesperson],
  ["colleague's customer", cast.secondSalesperson],
])('a cold visit shows the %s that another phone has chosen, and goes on with him', async (_, owner) => {
  const { id } = await started(5, { nextVisit: 0, isWeight: 1 })
  const { sees, tap, find } = await show(VersionThree, { id })
  await sees('创建客户')
  const { id: customerId } = await person(owner)(salesBook.addCustomer, { ...fleet, name: '甲车队' })
  await api.newVisitUpdate({ id, customerId })
  await lookElsewhere()
  await sees('甲车队')
  await tap('拜访对象', '.row')
  await tap('钱卫东', '[role=option]')
  const row = await find('.row', '今日拜访总结')
  await row.get('textarea').setValue('写了很久的总结')
  await tap('保存')
  await sees('编辑成功')
  expect(await api.newVisitDetail({ id })).toMatchObject({ customerId, visitedRemark: '写了很久的总结' })
})

test('a step that was taken on another phone, or by a try whose answer got lost, is no obstacle', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  const { id } = stored.visits.find(
    one => one.version === 3 && one.status === 0 && one.memberId === cast.salesperson.memberId,
  )!
  const { tap, sees } = await show(VersionThree, { id })
  await sees('拜访详情（未出发）')
  await api.newVisitDepart({ id })
  for (const text of ['出发拜访', '确定', '非自驾']) await tap(text)
  await sees('拜访详情（出发中）')
})

test('what a visit has found is stored once, though the answer to its save got lost', async () => {
  const visit = await started(1, { nextVisit: 0, isWeight: 1 })
  const { page, tap, sees } = await show(VersionThree, visit)
  const wish = await vi.waitUntil(() => page.row('是否有购车意愿'))
  await wish.findAll('[role=radio]').at(-1)!.trigger('click')
  wantTrucks(page, '2')
  const row = await vi.waitUntil(() => page.row('客户是否存在痛点堵点'))
  await row.find('[role=radio]').trigger('click')
  const [found] = page.getComponent(PainPointCards).props('items')
  Object.assign(found, { category: '1', blockDesc: '充电慢', resolveCase: '换电' })
  loseAnswer(/newVisitUpdate/)
  for (const said of ['网络超时', '编辑成功']) {
    await tap('保存')
    await sees(said)
  }
  const { customerBlockList, intentionResps } = await salesBook.companyDetail({ id: visit.customerId })
  expect([customerBlockList?.length, intentionResps.length]).toEqual([1, 1])
})

test.each([
  ['its day is over', '拜访详情（已过期）', () => setClock(Date.now() + 86_400_000)],
  [
    'a colleague has got its customer, and called him',
    '已转给他人',
    async (customerId: Id, visitId: number) => {
      makeResponsible(salesMarket, customerWith(salesMarket, customerId), cast.secondSalesperson.memberId)
      await person(cast.secondSalesperson)(api.recordCall, { visitId, contractTime: '' })
    },
  ],
])('a call that was noted until %s can still be read, and no longer be sent', async (_, said, happens) => {
  const { id, customerId } = await started(2, { nextVisit: 0, buyWill: 0 })
  const { page, tap, sees } = await show(VersionThree, { id })
  const summary = await vi.waitUntil(() => page.findAll('textarea').at(-1))
  await summary.setValue('写了很久的总结')
  await happens(customerId, id)
  await tap('保存')
  await sees(said)
  await expect.poll(() => page.texts('button')).not.toContain('保存')
  await sees('写了很久的总结')
})

const fromTimeline = defineComponent(() => {
  provideVisitMarket(salesVisits)
  return () => h(FlatVisit)
})

test.each([
  ["its customer's timeline", fromTimeline, 3, VersionThree, 'detail/index', '今日拜访总结'],
  ['a to-do', VersionThree, 2, VersionTwo, 'detail/detail', '拜访内容'],
])(
  'what was typed also waits for who opens the visit from %s',
  async (_, linked, version, own, path, row) => {
    const { id } = await started(1)
    stored.visits.update(id, { version })
    const report = async () => (await show(own, { id })).find('.row:has(textarea)', row)
    await (await report()).get('textarea').setValue('写了很久的总结')
    await endApp()
    await show(linked, { id })
    await expect.poll(() => testRouter.currentRoute.value.path).toBe(`/marketing/crm/visit/${path}`)
    expect((await report()).get('textarea').element.value).toBe('写了很久的总结')
  },
)
test('what was entered for a stop or the end is there again after the camera has ended the app', async () => {
  const { id } = await started(1)
  async function reopen() {
    const shown = await show(VersionThree, { id })
    await shown.tap('添加中途打卡点')
    const end = shown.page.getComponent(VisitEnd)
    void end.vm.validate()
    await nextTick()
    return { reason: await shown.find('.row', '打卡事由'), end: end.props('params').endAddress }
  }
  const before = await reopen()
  await before.reason.get('input').setValue('充电')
  Object.assign(before.end, { serviceEngineerFlag: 1, serviceEngineerUserName: '马超群' })
  await endApp()
  const { reason, end } = await reopen()
  expect([reason.get('input').element.value, end.serviceEngineerUserName]).toEqual(['充电', '马超群'])
})

test('the sheet that ends a visit takes no more taps until its last photo has gone up', async () => {
  const { id } = await started(1)
  const { page } = await show(VersionThree, { id })
  const end = page.getComponent(VisitEnd)
  const answer = end.vm.validate()
  await flushPromises()
  const { endAddress, endAttachments } = end.props('params')
  Object.assign(endAddress, { provinceName: '浙江省', address: '滨江' })
  endAttachments.push({ url: 'a.jpg' })
  let arrive = () => {}
  const upload = new Promise<void>(resolve => (arrive = resolve))
  uploadsOf(page.page).add(upload)
  const sheet = () => end.get('.van-popup').attributes('inert')
  expect(sheet()).toBeUndefined()
  await end.findAll('button').at(-1)!.trigger('click')
  expect(sheet()).toBeDefined()
  uploadsOf(page.page).delete(upload)
  arrive()
  expect(await answer).toBe(true)
})

test('a step that still waits shows the present time, also once the visit was saved', async () => {
  vi.setSystemTime('2026-12-16 18:00')
  const { id: customerId } = await salesBook.addCustomer(fleet)
  const address = { address: '江南大道1号', actTime: getCommonTime() }
  const goalList = [{ goal: '回款跟进' }]
  const id = await api.newAddVisit({ visitType: 3, version: 3, customerId, address, goalList })
  const open = () => show(VersionThree, { id })
  const { tap, sees } = await open()
  await tap('保存')
  await sees('编辑成功')
  vi.setSystemTime(Date.now() + 60_000)
  const row = await (await open()).find('.row', '开始拜访时间')
  expect(row.text()).toContain(getCommonTime().slice(0, 16))
})

test('whoever departs while the phone is still looking for its place is not asked to choose that', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27, after: 300 } })
  const { data } = await api.visitList({ status: 1, pageNum: 1, pageSize: 50 })
  const { id } = data.list.find(one => one.version === 3 && one.visitType === 1)!
  const { tap, sees } = await show(VersionThree, { id })
  await tap('出发拜访')
  await sees('请确定是否出发拜访')
})

test('whoever only reads a visit that has not begun sees no time of a departure', async () => {
  await signInAs(cast.salesperson)
  const { data } = await api.visitList({ status: 1, pageNum: 1, pageSize: 50 })
  const { id } = data.list.find(one => one.version === 3 && one.visitType === 1)!
  await signInAs(cast.provinceManager)
  const { find } = await show(VersionThree, { id })
  expect((await find('.row', '出发拜访时间')).text()).toContain('暂无出发拜访时间')
})

/** Fills in the sheet for a stop, and confirms it. */
async function clockIn({ page, tap, find }: Awaited<ReturnType<typeof show>>, reason = '充电') {
  await tap('添加中途打卡点')
  await (await find('.row', '打卡事由')).get('input').setValue(reason)
  const sheet = page.getComponent(VisitMiddlewayClock)
  Object.assign(sheet.getComponent(PlaceRows).props('point'), { provinceName: '浙江省', address: '滨江' })
  sheet.getComponent(PhotoGrid).props('photos')!.push({ url: 'a.jpg' })
  await tap('确认打卡')
}

test('a stop is stored at once, so going back asks for nothing', async () => {
  const { id } = await started(1)
  const shown = await show(VersionThree, { id })
  await clockIn(shown)
  await shown.sees('添加成功')
  pressBack()
  await flushPromises()
  expect(document.body.textContent).not.toContain('有未保存的数据')
})

test('a stop whose answer got lost stands among the others once it is given up, and once', async () => {
  const { id } = await started(1)
  const shown = await show(VersionThree, { id })
  loseAnswer(/addMidPoint/)
  await clockIn(shown)
  await shown.sees('添加失败')
  await shown.tap('取消')
  const stops = () => shown.page.findAll('h3').filter(one => /^中途打卡点[一二]/.test(one.text()))
  await expect.poll(() => stops().length).toBe(1)
  await lookElsewhere()
  await expect.poll(() => stops().length).toBe(1)
})

test('a stop that is sent again after a lost answer and a look elsewhere stands there once', async () => {
  const { id } = await started(1)
  const shown = await show(VersionThree, { id })
  loseAnswer(/addMidPoint/)
  await clockIn(shown)
  await shown.sees('添加失败')
  await lookElsewhere()
  const stops = () => shown.page.findAll('h3').filter(one => /^中途打卡点[一二]/.test(one.text()))
  await expect.poll(() => stops().length).toBe(1)
  await shown.tap('确认打卡')
  await shown.sees('添加成功')
  expect(stops()).toHaveLength(1)
})

test('a stop that is confirmed while the phone is still looking for the place is stored with it', async () => {
  const { id } = await started(1)
  const { page, tap, find, sees } = await show(VersionThree, { id })
  simulate({ position: { longitude: 120.2, latitude: 30.2, after: 300 } })
  await tap('添加中途打卡点')
  await (await find('.row', '打卡事由')).get('input').setValue('充电')
  page.getComponent(VisitMiddlewayClock).getComponent(PhotoGrid).props('photos')!.push({ url: 'a.jpg' })
  await tap('确认打卡')
  await sees('添加成功')
  const { midPoints } = await api.newVisitDetail({ id })
  expect(midPoints).toMatchObject([{ address: { provinceName: '浙江省' } }])
})

test('a visit that is left open overnight is over in the morning, and what was typed stays', async () => {
  vi.setSystemTime('2026-12-31 18:00')
  const { id } = await started(2)
  const { page, sees } = await show(VersionThree, { id })
  await (await vi.waitUntil(() => page.findAll('textarea').at(-1))).setValue('写了很久的总结')
  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  await sees('拜访详情（已过期）')
  await sees('写了很久的总结')
})

test('a visit that is left open overnight is over in the list of visits, too', async () => {
  vi.setSystemTime('2026-12-31 18:00')
  await started(1)
  const { page } = await show(VisitList, {})
  const card = () => page.card('路边车队')
  await expect.poll(() => card()?.text()).toContain('进行中')
  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  await expect.poll(() => card()?.text()).toContain('超时关闭')
})

test.each([
  ['a word', 'success', 0],
  ['texts', '{"selfDriveDayMiles":"12.40"}', 12.4],
])('the list of visits opens where its miles come as %s', async (_, message, miles) => {
  const answer = { code: 200, message, data: { list: [], total: 0 } }
  intercept(url => (url.includes('/visitList') ? Response.json(answer) : undefined))
  const { sees } = await show(VisitList, {})
  await sees(`今日自驾(km)${miles}本月`)
})

test('a date that is chosen before the first visits have come filters them', async () => {
  const asked: unknown[] = []
  intercept((url, { body }) => {
    if (!url.includes('/visitList')) return
    asked.push(JSON.parse(String(body)).date)
    return asked.length === 1 ? new Promise<void>(() => {}) : undefined
  })
  const { page, tap } = await show(VisitList, {})
  await tap('筛选')
  await page.getComponent(DateRow).setValue('2026-01-05')
  expect(asked).toEqual([''])
  await tap('确定')
  expect(asked).toEqual(['', '2026-01-05'])
})

test('a visit that has expired on the way to the customer does not start', async () => {
  const address = { address: '江南大道1号', actTime: getCommonTime() }
  const id = await api.newAddVisit({ visitType: 4, version: 3, address, goalList: [{ goal: '内部会议' }] })
  const { page, tap, sees } = await show(VersionThree, { id })
  await sees('开始拜访时间')
  Object.assign(page.getComponent(AddressModule).props('params').startAddress, {
    provinceName: '浙江省',
    address: '滨江',
  })
  page.getComponent(AddressModule).props('params').startAttachments.push({ url: 'a.jpg' })
  setClock(Date.now() + 86_400_000)
  await tap('开始拜访')
  await tap('确定')
  await sees('拜访详情（已过期）')
  expect(page.text()).not.toContain('拜访内容')
})

/** A visit on whose page the user has just corrected the customer's transport. */
async function correctedTransport() {
  const { id, customerId } = await started(1, { nextVisit: 0, isWeight: 1 })
  const answers = { haveStation: 0, haveStationPlan: 0, meetRequire: unanswered } as const
  const transport = { ...answers, transportScale: '20', onewayMileage: '30', transportDesc: '缺十台' }
  salesMarket.customers.update(Number(customerId), { transport })
  const page = await show(VersionThree, { id })
  const typeInto = async (row: string, text: string) =>
    (await page.find('.row', row)).get('textarea').setValue(text)
  await typeInto('运力规模', '缺二十台')
  const known = () => customerWith(salesMarket, customerId)
  return { ...page, typeInto, known, transport, visit: () => api.newVisitDetail({ id }) }
}

test('what a visit has found out is stored though its customer has gone to a colleague meanwhile', async () => {
  const { tap, sees, known, transport, visit } = await correctedTransport()
  makeResponsible(salesMarket, known(), cast.secondSalesperson.memberId)
  await tap('保存')
  await sees('编辑成功')
  expect((await visit()).transport).toMatchObject({ transportDesc: '缺二十台' })
  expect(known().transport).toMatchObject(transport)
})

test('a visit whose customer was merged into another meanwhile leaves that one as he was', async () => {
  const { tap, sees, typeInto, known, transport, visit } = await correctedTransport()
  await typeInto('运力规模', transport.transportDesc)
  await typeInto('今日拜访总结', '写了很久的总结')
  const { id } = await salesBook.addCustomer({ ...fleet, name: '存续车队' })
  const own = { ...transport, transportScale: '55', transportDesc: '不缺' }
  const survivor = salesMarket.customers.update(Number(id), { transport: own })
  mergeInto(salesMarket, survivor.id, known())
  await tap('保存')
  await sees('编辑成功')
  expect(await visit()).toMatchObject({ customerId: survivor.id, visitedRemark: '写了很久的总结' })
  expect(customerWith(salesMarket, survivor.id).transport).toMatchObject(own)
})

test('where a colleague has just corrected the same, that shows, and all else that was typed is kept', async () => {
  const { find, tap, sees, typeInto, known, transport, visit } = await correctedTransport()
  await typeInto('今日拜访总结', '写了很久的总结')
  await (await find('.row', '单程路线距离')).get('input').setValue('45')
  salesMarket.customers.update(known().id, { transport: { ...transport, transportDesc: '缺五台' } })
  await tap('保存')
  await sees('已显示最新内容')
  await tap('保存')
  await sees('编辑成功')
  expect(await visit()).toMatchObject({
    visitedRemark: '写了很久的总结',
    transport: { transportDesc: '缺五台', onewayMileage: '45' },
  })
})

test('where a colleague has corrected the same before the phone started again, the next save asks to check it', async () => {
  const { known, transport, typeInto, visit } = await correctedTransport()
  await typeInto('今日拜访总结', '写了很久的总结')
  await endApp()
  salesMarket.customers.update(known().id, { transport: { ...transport, transportDesc: '缺五台' } })
  const id = (await visit()).id!
  const { find, tap, sees } = await show(VersionThree, { id })
  const textIn = async (row: string) => (await find('.row', row)).get('textarea').element.value
  expect(await textIn('运力规模')).toBe('缺二十台')
  await tap('保存')
  await sees('已显示最新内容')
  expect([await textIn('运力规模'), await textIn('今日拜访总结')]).toEqual(['缺五台', '写了很久的总结'])
})

test('what was typed until a visit timed out is in the application for its end, also after a look at the visit', async () => {
  const { id } = await started(1)
  const before = await show(VersionThree, { id })
  await (await before.find('.row', '交谈内容')).get('textarea').setValue('谈了明年的采购')
  await endApp()
  setClock(Date.now() + 86_400_000)
  const { sees } = await show(VersionThree, { id })
  await sees('拜访详情（已过期）')
  expect(pressBack()).toBe(false)
  const { find } = await show(Replacement, { visitId: id })
  expect((await find('.row', '交谈内容')).get('textarea').element.value).toBe('谈了明年的采购')
})

test("a visit shows what has been changed on its customer's page since, beside what was typed", async () => {
  const { find, known, transport } = await correctedTransport()
  const valueIn = async (row: string, field: string) =>
    ((await find('.row', row)).get(field).element as HTMLInputElement).value
  salesMarket.customers.update(known().id, { transport: { ...transport, onewayMileage: '45' } })
  await lookElsewhere()
  await expect.poll(() => valueIn('单程路线距离', 'input')).toBe('45')
  expect(await valueIn('运力规模', 'textarea')).toBe('缺二十台')
})

test("a number and an address that were corrected on the customer's page are the visit's too, and stay so when that is saved", async () => {
  const address = '江南大道1号'
  const { id: customerId } = await salesBook.addCustomer({ ...fleet, address })
  const id = await api.newAddVisit({
    visitType: 1,
    version: 3,
    customerId,
    intervieweeName: '钱卫东',
    intervieweePhone: '13705711111',
    address: { address, actTime: getCommonTime() },
    goalList: [{ goal: '回款跟进' }],
  })
  const visit = await show(VersionThree, { id: String(id) })
  const row = () => visit.find('.row', '电话')
  expect((await row()).text()).toContain('13705711111')

  const [contact] = (await salesBook.companyDetail({ id: customerId })).contactInfos!
  const changed = [{ ...contact, phone: '13911112222' }]
  await salesBook.editCustomer({ ...fleet, id: customerId, address: '江北大道2号', contactInfos: changed })
  await lookElsewhere()
  await expect.poll(async () => (await row()).text()).toContain('13911112222')
  expect(visit.page.text()).toContain('江北大道2号')
  await visit.tap('保存')
  await visit.sees('编辑成功')
  expect(await api.newVisitDetail({ id })).toMatchObject({
    intervieweePhone: '13911112222',
    planAddress: { address: '江北大道2号' },
  })
})

test('a trip home that a later one on another phone has replaced can no longer be ended, and says so', async () => {
  await signInAs(cast.thirdSalesperson)
  const { id, ...visit } = stored.visits.all(one => Boolean(one.isReturning))[0]
  const { page, tap, sees } = await show(ReturnRecord, { id })
  Object.assign(page.getComponent(PlaceRows).props('point'), {
    provinceName: '浙江省',
    address: '滨江路 1 号',
  })
  stored.visits.update(id, { isReturning: false })
  const returnTrip = { address: { datum: 'WGS-84' as const }, attachments: [] }
  const actTime = getCommonTime(Date.now() + 60_000) // later than the demo visit, which may have ended just now
  const endAddress = { ...visit.endAddress, datum: 'WGS-84' as const, actTime }
  stored.visits.insert({ ...visit, isReturning: false, endAddress, returnTrip })
  await tap('是', '[role=radio]')
  await tap('结束')
  await sees('该拜访没有未结束的回程')
})
