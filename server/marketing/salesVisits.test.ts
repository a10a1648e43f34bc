/*
 * Follows salespeople's visits from the plan to the report of the day, with hotline orders,
 * mileage, trips home, to-dos and replacement cards. Tests act as one of the cast through the API
 * and read the outcome back through it, so rights and views are checked along with the stored
 * data. Some write a state straight into the salesVisits store first and then go on through the
 * API. The clock is set before each test and moved by hand, and it decides what has expired, what
 * can still be changed and which dates are refused.
 */
import { hangzhou } from './cast'
import { wgs84ToGcj02 } from '@/utils/coordinates'
import { blankVisit, emptyAddress, emptyIntention } from '@/features/visits/visitRecord'
import { blankTransport, newContact } from '@/features/customerBook/customerForm'
import { sum } from 'es-toolkit'
import { beforeEach, expect, test } from 'vitest'
import { unanswered } from '@/api/customerBook'
import { demoCustomerId } from '@/api/earlierCustomers'
import { salesBook } from '@/api/marketing/crm'
import { queryAssitDetail, queryAssitList, tomorrowPlan, updateAssit } from '@/api/marketing/dailyWork'
import {
  getConfirmorInfo,
  queryMyDailyReport,
  salesReplacementApi,
  salesTodoApi,
  salesVisitApi as api,
  saveMyDailyReport,
  type VoiceStep,
} from '@/api/marketing/visits'
import {
  isFourZeroZero,
  todoTypes,
  visitStatuses,
  type BukaCandidate,
  type NewVisit,
  type VisitSave,
} from '@/api/visits'
import { cast } from '@server/core/cast'
import { now, setClock } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { decideApproval, person, refusal, refused, todosOf } from '@server/testing'
import { customerWith } from './customerBook/customers'
import { makeResponsible } from './customerBook/rights'
import { regionalLeads } from './leads/leads'
import { salesMarket } from './salesCustomers'
import { salesVisits } from './salesVisits'
import { replacementCard } from './testing'
import { afterCompletion } from './visits/steps'
import { milesOf } from './visits/views'
import { dayOf, isOpen, type Visit } from './visits/visits'

/**
 * Each is a function that calls the API as that person. The three stand in different relations to
 * a visit of the first: the second salesperson is told that it doesn't exist, while the province
 * manager can read but not change it.
 */
const [chen, li, zhou] = [cast.salesperson, cast.secondSalesperson, cast.provinceManager].map(person)
const page = { pageNum: 1, pageSize: 100 }
const detail = (id: number) => chen(api.newVisitDetail, { id })
/**
 * The list holds views made for the page, whose visitStatus is numbered differently from the
 * status in the detail. The visit has to be among the first 100, otherwise the result is undefined
 * despite the assertion.
 */
const listed = async (id: number) => (await chen(api.visitList, page)).data.list.find(one => one.id === id)!

// This is a Wednesday morning. Plans made by the helper below are for 11:00 of the same day, so
// they are still to come when a test begins.
beforeEach(() => setClock('2026-12-16 10:00'))

/**
 * The least that ends a visit: without visitContent the end is refused, as one of the rows further
 * down shows.
 */
const end = { finishVisit: 1, visitContent: '已沟通' } as const
const newCustomer = async (name = '测试车队') =>
  (await chen(salesBook.addCustomer, { customerCate: 2, name })).id

/**
 * Plans a visit and hands back the ids that later steps need. A customer is made only when
 * customerId is undefined or null; 0 stays as it is and gives a visit that names nobody yet.
 * Fields in more come last and so replace the defaults.
 */
async function plan(visitType: number, customerId?: number, who = chen, more: Partial<NewVisit> = {}) {
  customerId ??= await newCustomer()
  const address = { address: '江南大道1号', actTime: '2026-12-16 11:00:00' }
  const id = await who(api.newAddVisit, {
    visitType,
    version: 3,
    customerId,
    address,
    goalList: [{ goal: '回款' }],
    planResult: '回访',
    ...more,
  })
  return { id, customerId }
}

// The order of the calls matters: start and end are tried first, while the visit has only been
// planned, and each has its own refusal.
test('a visit takes each step once and in order, and only from its own user', async () => {
  const { id } = await plan(1)
  expect(await refusal(chen(api.newVisitStart, { id }))).toBe('当前状态不能开始拜访')
  expect(await refusal(chen(api.newVisitUpdate, { id, finishVisit: 1 }))).toBe('拜访不在进行中，不能结束')
  await chen(api.newVisitDepart, { id })
  const { departAddress } = await detail(id)
  setClock('2026-12-16 10:30')
  // A repeated departure isn't refused, but it has no effect. The clock has moved on by half an
  // hour, so a second write would show up in departAddress.
  await chen(api.newVisitDepart, { id })
  expect(await detail(id)).toMatchObject({ status: 1, departAddress })
  expect(await zhou(api.newVisitDetail, { id })).toMatchObject({ status: 1, canEdit: false })
  expect(await refusal(zhou(api.newVisitStart, { id }))).toBe('只能操作自己的拜访')
  expect(await refusal(li(api.newVisitDetail, { id }))).toMatch('拜访不存在')
})

test('a visit that is ended once more stores what was entered since, and keeps where and when it has ended', async () => {
  // Type 2 can be ended straight from the plan, whereas type 1 must depart and start first. Tests
  // that only need a finished visit use it for that reason.
  const { id } = await plan(2)
  await chen(api.newVisitUpdate, { id, ...end })
  const { endAddress } = await detail(id)
  setClock('2026-12-16 10:30')
  await chen(api.newVisitUpdate, { id, ...end, visitContent: '送保养' })
  // This goes through the other way of ending a visit. It, too, must leave the end address and the
  // content of the previous save alone.
  await chen(api.newVisitFinish, { id })
  expect(await detail(id)).toMatchObject({ status: 3, visitContent: '送保养', endAddress })
})

test("on a cold visit one adds contacts to anybody's customer, also to another one than at first", async () => {
  const jiangsu = person(cast.jiangsuSalesperson)
  const [first, second] = [await newCustomer(), await newCustomer('另一车队')]
  const add = (customerId: number) =>
    jiangsu(api.addContactTwo, {
      customerId,
      customerCate: 2,
      contactInfos: [{ ...newContact(), name: '王工', phone: '13900000001' }],
    })
  // Without a visit the salesperson from elsewhere has no access to the customer, which shows that
  // the right gained below comes from the cold visit.
  await refused(add(first), '客户不存在，或您无权查看')
  const { id } = await plan(5, first, jiangsu)
  await jiangsu(api.newVisitDepart, { id })
  // Only the first customer is named in the visit, yet the contact for the second is taken as
  // well.
  await jiangsu(api.newVisitUpdate, { id, customerId: first })
  expect([await add(first), await add(second)]).toMatchObject([{ name: '王工' }, { name: '王工' }])
})

test('when its day is over, a waiting visit has expired and one under way has timed out', async () => {
  // Two customers are needed here, as both visits are of the same type and on the same day.
  const [waiting, begun] = [await plan(3), await plan(3, await newCustomer('另一车队'))]
  await chen(api.newVisitStart, begun)
  setClock('2026-12-17 00:00:01')
  // One second past midnight is enough. The list says 5 for the visit that never began and 7 for
  // the one under way, while the detail of the latter says 5: the two views number their states
  // differently.
  expect([(await listed(waiting.id)).visitStatus, (await listed(begun.id)).visitStatus]).toEqual([5, 7])
  expect((await detail(begun.id)).status).toBe(5)
  expect(await refusal(chen(api.newVisitFinish, begun))).toMatch('已过期')
})

test('a visit that begins before its day is listed on both', async () => {
  const { id } = await plan(1)
  // The planned day moves to the 18th, but the departure still happens on the 16th, the day of the
  // clock.
  await chen(api.newVisitUpdate, { id, planAddress: { actTime: '2026-12-18 11:00:00' } })
  await chen(api.newVisitDepart, { id })
  const isListed = async (date: string) =>
    (await chen(api.visitList, { ...page, date })).data.list.some(one => one.id === id)
  // The 17th has to be false: the visit belongs to the day it began and to the day it was planned
  // for, not to the span between them.
  expect([await isListed('2026-12-16'), await isListed('2026-12-17'), await isListed('2026-12-18')]).toEqual([
    true,
    false,
    true,
  ])
})

test('a visit can be changed until noon of the day after its end, which no save moves', async () => {
  const { id } = await plan(2)
  await chen(api.newVisitUpdate, { id, ...end })
  setClock('2026-12-17 11:59')
  // This save is just in time and claims an end on the 17th. If it moved the end, the limit would
  // move to noon of the 18th and the refusal below would not come.
  await chen(api.newVisitUpdate, { id, endAddress: { actTime: '2026-12-17 11:59:00' } })
  setClock('2026-12-17 12:00:01')
  expect(await refusal(chen(api.newVisitUpdate, { id }))).toBe('拜访已超过可修改时间，不能修改')
})

/**
 * Builds a purchase intention in which only the number of trucks varies, so 1.5 can serve for the
 * refused save and 3 for a valid one.
 */
const wanting = (buyNum: number): Partial<VisitSave> => ({
  buyWill: 1,
  intention: {
    ...emptyIntention(),
    predictBuyTime: '2027-03',
    intentionTruckRef: [{ predictBuyCarId: 'KT6-423', predictBuyCarName: 'KT6', buyNum }],
  },
})

const transport = { haveStation: 1, meetRequire: 1, haveStationPlan: 0 } as const

// Each row is one save to a freshly planned visit of type 2, with the exact message it must
// produce. The rest of each save is valid, so that the message can only come from the field in
// question. Dates are measured against the 16th, the day the clock is set to, and the 15th is
// therefore one day too early.
test.each<[Partial<VisitSave>, string]>([
  [wanting(1.5), '需求台数应为大于0的整数'],
  [{ visitExpenseList: [{ amount: -1, remark: '餐费' }] }, '费用金额应为不小于0的数字'],
  [{ transport: { ...transport, stationCount: -1 } }, '充换电站数量不能小于0'],
  [{ customerId: demoCustomerId }, '保存后不能再更换客户'],
  [{ finishVisit: 1 }, '请填写交谈内容'],
  [{ planVisitTime: '2026-12-15 09:00:00' }, '拜访日期不能早于今天（2026-12-16）'],
  [
    { ...end, nextVisit: 1, nextVisitType: 2, nextVisitTime: '2026-12-15 09:00:00' },
    '下次拜访时间不能早于今天（2026-12-16）',
  ],
  [
    { customerSound: 1, visitContent: '你好', finishVisit: 1 },
    '声音原文未涉及产品、服务或商务问题，请修改后重试',
  ],
])('a visit refuses the save %j', async (save, message) => {
  const { id } = await plan(2)
  expect(await refusal(chen(api.newVisitUpdate, { id, ...save }))).toBe(message)
})

test("a visit can empty its customer's freight, but leaves what it hasn't seen of one whom it has just named", async () => {
  const customerId = await newCustomer()
  const freight = async () => (await chen(salesBook.companyDetail, { id: customerId })).transport
  const { customers } = salesVisits.book
  // Writing to the store gives the customer freight data which the visit has not read.
  customers.update(customerId, { transport: { haveStation: 1, stationCount: 3, transportScale: 20 } })
  // The 0 leaves the cold visit without a customer, so that the first save below is the one that
  // names him.
  const cold = await plan(5, 0)
  await chen(api.newVisitDepart, cold)
  await chen(api.newVisitStart, cold)
  // Blank fields are sent along with every save, just as a form does that has nothing filled in.
  const save = (more: object) =>
    chen(api.newVisitUpdate, { id: cold.id, customerId, transport: { ...blankTransport(), ...more } })
  // At this save the visit names the customer for the first time. Blank fields can't mean that the
  // user emptied them, so the station and its count of 3 stay, and only the scale changes, from 20
  // to 30.
  await save({ transportScale: '30' })
  expect(await freight()).toMatchObject({ haveStation: 1, stationCount: 3, transportScale: '30' })
  // Now the customer is already that of the visit, so the same blanks do count as emptied and
  // clear both the count and the scale.
  await save({})
  expect(await freight()).toMatchObject({ stationCount: '', transportScale: '' })
})

test('a voice is handed over at the end of its visit, as it is by then', async () => {
  const { id } = await plan(2)
  // Before the end there is nothing to parse, and the fallback stands in for an empty list. Each
  // step is then shortened to its time and text, which are what the test compares.
  const steps = async () =>
    JSON.parse((await chen(getConfirmorInfo, { id })) || '{"data":[]}').data.map(
      (one: VoiceStep) => `${one.createTime} ${one.content}`,
    )
  await chen(api.newVisitUpdate, { id, customerSound: 1, visitContent: '车有问题' })
  setClock('2026-12-16 14:00')
  expect(await steps()).toEqual([])
  await chen(api.newVisitUpdate, { id, customerSound: 1, visitContent: '两台车续航下降', finishVisit: 1 })
  // One step, not two: the text saved at 10:00 has been replaced, and the time is 14:00, when the
  // visit ended.
  expect(await steps()).toEqual(['2026-12-16 14:00:00 两台车续航下降'])
})

test("no save ties a visit to a lead, so its end can't move a colleague's", async () => {
  // The lead must belong to the colleague and be in state 10, a state from which the end of a
  // visit could move it on.
  const lead = regionalLeads.find(one => one.memberId === li.member.id && one.status === 10)!
  const { id } = await plan(2)
  await chen(api.newVisitUpdate, { id, clueNum: lead.number, ...end })
  // The whole lead is compared, so a change to any of its fields by the save or the end would be
  // noticed.
  expect(regionalLeads.get(lead.id)).toEqual(lead)
})

test('saves write to the customer and the end plans the next visit, each once', async () => {
  const { id, customerId } = await plan(2)
  const next = { nextVisit: 1, nextVisitType: 1, nextVisitTime: '2026-12-20 09:00:00' } as const
  const customerBlockReqs = [{ category: 1, blockDesc: '补能慢', resolveCase: '换电' }]
  await chen(api.newVisitUpdate, { id, ...wanting(3), ...next, customerBlockReqs, ...end })
  const saved = await detail(id)
  // The detail is sent back as it was read, with the finish, the intention and the answer about
  // the next visit still in it. The pain points go by another name on the way in than on the way
  // out, hence the separate field. Nothing may be written or planned a second time.
  await chen(api.newVisitUpdate, { ...saved, id, customerBlockReqs: saved.customerBlockList })

  expect(await chen(salesBook.companyDetail, { id: customerId })).toMatchObject({
    intentionResps: [{ truckRefResps: [{ buyNum: 3 }] }],
    customerBlockList: [{ blockDesc: '补能慢' }],
    visitDetailsResps: [{ visitType: 2 }],
    nextVisitTime: '2026-12-20',
  })
  const { data } = await chen(api.visitList, { ...page, nameOrPhone: '测试车队', status: 1 })
  const question = { customerId, visitType: 1, targetTime: '2026-12' }
  // The search finds the planned follow-up alone. A total of 2 would mean that the repeated save
  // had planned another.
  expect(data.total).toBe(1)
  // The same question gets different answers: the visitor is pointed to his own planned visit,
  // while a colleague is told who is responsible for the customer and gets no visitId, which the
  // exact comparison below makes sure of.
  expect(await chen(api.checkCustomer, question)).toMatchObject({
    customerFlag: false,
    visitId: data.list[0].id,
  })
  expect(await li(api.checkCustomer, question)).toEqual({
    customerFlag: false,
    msg: '该客户的责任人是陈立，是否继续创建拜访？',
  })
})

test('a visit that has ended without an answer about the next one can still get it, and then keeps it', async () => {
  const { id } = await plan(2)
  await chen(api.newVisitUpdate, { id, nextVisit: unanswered, ...end })
  // The order matters: 0 is the first real answer and is stored, then 1 comes too late and changes
  // nothing. So unanswered doesn't count as an answer, but 0 does, although it is falsy.
  for (const nextVisit of [0, 1] as const) {
    await chen(api.newVisitUpdate, { id, nextVisit })
    expect(await detail(id)).toMatchObject({ nextVisit: 0 })
  }
})

test('a pain point that is told again, with another solution, stands there once', async () => {
  const { id, customerId } = await plan(2)
  // Category and description stay the same and only the solution differs, so the second save must
  // replace the entry of the first instead of adding one.
  for (const resolveCase of ['换电', '建换电站'])
    await chen(api.newVisitUpdate, {
      id,
      customerBlockReqs: [{ category: 1, blockDesc: '补能慢', resolveCase }],
    })
  const { customerBlockList } = await chen(salesBook.companyDetail, { id: customerId })
  expect(customerBlockList).toMatchObject([{ resolveCase: '建换电站' }])
})

test("a customer's briefing tells what was written of the last visit, also where that is in parts", async () => {
  const { id, customerId } = await plan(1)
  // The helper plans visits of version 3, so the store is changed to get one of version 2 whose
  // summary lies in parts. The end time supplies the date that the briefing mentions.
  salesVisits.visits.update(id, {
    version: 2,
    status: visitStatuses.completed,
    endAddress: { ...emptyAddress(), actTime: '2026-12-16 09:30:00' },
    visitedRemarkMap: { ...blankVisit().visitedRemarkMap, futureOrder: '明年更新十台' },
  })
  expect((await chen(api.getRefinementText, { customerId }))?.content).toMatch(
    /最近一次在2026-12-16。明年更新十台\n/,
  )
})

test('the two salesmen of a hotline order read each other’s summary', async () => {
  // The list for the first salesperson yields an order which he assists and the second one visits.
  const [{ id }] = (await chen(queryAssitList, { ...page, responsed: '0' })).list
  const parts = { ...blankVisit().visitedRemarkMap, visitedRemark: '已报价' }
  // The summary itself is empty and the text is only in the parts, so the assistant can read it
  // below only if the parts are put together for him.
  await li(api.newVisitUpdate, { id, visitedRemark: '', visitedRemarkMap: parts })
  await chen(updateAssit, { id, assistVisitedRemark: '已回电' })
  expect((await chen(queryAssitDetail, { id })).visitedRemark).toBe('已报价')
  expect((await li(api.newVisitDetail, { id })).assistVisitedRemark).toBe('已回电')
})

test('a hotline order waits over midnight until somebody has called, and then for the rest of that day', async () => {
  const { id, opportunityNo } = salesVisits.visits.find(
    one => one.memberId === li.member.id && isFourZeroZero(one) && isOpen(salesVisits, one),
  )!
  const todos = async () => (await todosOf(li, opportunityNo!)).length
  // Nobody has called by the 18th. An ordinary visit would have expired, but the order can still
  // be edited and its to-do still waits.
  setClock('2026-12-18 09:00')
  expect([(await li(api.newVisitDetail, { id })).canEdit, await todos()]).toEqual([true, 1])
  // An empty time is enough to record the call. It settles the to-do at once, while the order
  // stays editable until midnight.
  await li(api.recordCall, { visitId: id, contractTime: '' })
  expect([(await li(api.newVisitDetail, { id })).canEdit, await todos()]).toEqual([true, 0])
  setClock('2026-12-19 00:00:01')
  expect((await li(api.newVisitDetail, { id })).canEdit).toBe(false)
})

test('whoever may not visit a customer yet reads who has to call him back', async () => {
  const { customerId } = salesVisits.visits.find(
    one => one.memberId === li.member.id && isFourZeroZero(one) && isOpen(salesVisits, one),
  )!
  // The refusal has two parts, separated by a full-width comma: why the visit can't be planned and
  // what to do instead. Only the second part depends on who asks.
  const wayOn = async (who: typeof li) => (await refusal(plan(1, customerId, who))).split('，')[1]
  // The holder of the order is sent to deal with it; anybody else is told whom to contact.
  expect(await wayOn(li)).toBe('请先前往拜访模块完成400工单处理。')
  expect(await wayOn(zhou)).toBe(`请联系${li.member.name}处理。`)
})

test('a hotline order is not cancelled by its visitor, and needs no assistance once it is', async () => {
  const order = salesVisits.visits.find(one => one.assistId === chen.member.id && isOpen(salesVisits, one))!
  expect(await todosOf(chen, `XZ${order.id}`)).toHaveLength(1)
  await refused(li(api.newVisitcancel, { id: order.id }), '400工单不能取消')
  // As the API refuses to cancel the order, the state is written to the store. The assistant's
  // to-do must then go without any action of his.
  salesVisits.visits.update(order.id, { status: visitStatuses.cancelled })
  expect(await todosOf(chen, `XZ${order.id}`)).toEqual([])
  expect(await refusal(chen(updateAssit, { id: order.id, assistVisitedRemark: '已回电' }))).toBe('工单已关闭')
})

test("a contact's new number is the one to call on the visits still to come", async () => {
  const contact = { ...newContact(), name: '沈国强', phone: '13705701237' }
  const form = { customerCate: 2, name: '换号车队' }
  const { id: customerId } = await chen(salesBook.addCustomer, { ...form, contactInfos: [contact] })
  const visited = { intervieweeName: contact.name, intervieweePhone: contact.phone }
  const over = await plan(2, customerId)
  // This visit counts as completed and keeps the number that was called at the time. The next one
  // stays planned and has to follow the contact.
  salesVisits.visits.update(over.id, { ...visited, status: 3 })
  const open = await plan(1, customerId)
  salesVisits.visits.update(open.id, visited)

  // The contact is read back before the change, so the save sends the stored entry with another
  // number rather than a new contact.
  const [known] = (await chen(salesBook.companyDetail, { id: customerId })).contactInfos!
  const contactInfos = [{ ...known, phone: '13911112222' }]
  await chen(salesBook.editCustomer, { ...form, id: customerId, contactInfos })
  expect(await detail(open.id)).toMatchObject({ ...visited, intervieweePhone: '13911112222' })
  expect((await listed(open.id)).customerPhone).toBe('13911112222')
  expect((await detail(over.id)).intervieweePhone).toBe(contact.phone)
})

test("a customer's new address is the one to drive to from now on, unless a visit is elsewhere", async () => {
  const home = { ...hangzhou, area: '330106' }
  const form = { ...home, customerCate: 3, name: '齐搬家', phone: '13705709901', areaName: '西湖区' }
  const address = '文三路1号'
  const { id: customerId } = await chen(salesBook.addCustomer, { ...form, address })
  const { id: visitId } = await plan(1, customerId)
  const atHome = { ...home, areaName: '西湖区', address, actTime: '2026-12-18 11:00:00' }
  // The id is left out, because each insert below has to become a visit of its own.
  const { id: _id, ...visit } = salesVisits.visits.get(visitId)!
  const planned = (place: object, status = 0) =>
    salesVisits.visits.insert({ ...visit, status, planAddress: { ...atHome, ...place, datum: 'WGS-84' } })
  // Both are planned, but the second is at another address than the customer's. That difference
  // alone must keep it from moving.
  const [open, elsewhere] = [planned({}), planned({ address: '江南大道1号' })]
  const [begun, over] = [planned({}, 2), planned({}, 3)]

  const moved = { address: '天目山路9号', fullAddress: '浙江省杭州市西湖区天目山路9号' }
  await chen(salesBook.editCustomer, { ...form, ...moved, id: customerId })
  const placeOf = async ({ id }: { id: number }) => (await detail(id)).planAddress
  // The place changes and the time doesn't: the visit is still planned for 11:00 on the 18th.
  expect(await placeOf(open)).toMatchObject({ ...moved, actTime: atHome.actTime })
  expect((await placeOf(elsewhere))?.address).toBe('江南大道1号')
  expect((await placeOf(over))?.address).toBe(address)

  const next = { nextVisit: 1, nextVisitType: 1, nextVisitTime: '2026-12-20 10:00:00' } as const
  // The visit was under way during the move and still carries the old address. The follow-up
  // planned at its end must take the customer's present address instead of copying that one.
  afterCompletion(salesVisits, salesVisits.visits.update(begun.id, { ...next, status: 3 }))
  const { nextVisitId = 0 } = salesVisits.visits.get(begun.id)!
  expect(await placeOf({ id: nextVisitId })).toMatchObject(moved)
})

test("a person's corrected number is also that of his contact, and the other way round", async () => {
  const [name, old, second, third] = ['齐换号', '13705709902', '13705709903', '13705709904']
  const driver = { ...newContact(), name: '小刘', phone: '13705709905' }
  // The first contact has the name and number of the customer himself, which is how the two belong
  // together. The driver is there to show that other contacts stay as they are.
  const contactInfos = [{ ...newContact(), name, phone: old }, driver]
  const form = { customerCate: 3, name, phone: old }
  const { id } = await chen(salesBook.addCustomer, { ...form, contactInfos })
  const read = () => chen(salesBook.companyDetail, { id })
  const { id: visitId } = await plan(1, id)
  salesVisits.visits.update(visitId, { intervieweeName: name, intervieweePhone: old })

  const loaded = (await read()).contactInfos!
  // Only the customer's number changes here; the contacts are sent as loaded, with the old one.
  // The contact and the open visit must both follow.
  await chen(salesBook.editCustomer, { ...form, id, phone: second, contactInfos: loaded })
  expect((await read()).contactInfos!.map(one => one.phone)).toEqual([second, driver.phone])
  expect((await detail(visitId)).intervieweePhone).toBe(second)

  const [himself, ...others] = (await read()).contactInfos!
  const corrected = [{ ...himself, phone: third }, ...others]
  // This is the opposite case: the form still has the second number, while the contact has the
  // third. The side that differs from what is stored wins.
  await chen(salesBook.editCustomer, { ...form, id, phone: second, contactInfos: corrected })
  expect((await read()).phone).toBe(third)

  // This customer shares a number with his driver but not the name. The contact is therefore
  // somebody else, and must keep his number when the customer's changes.
  const reachedByDriver = { ...form, name: '齐老板', phone: driver.phone }
  const other = await chen(salesBook.addCustomer, { ...reachedByDriver, contactInfos: [driver] })
  await chen(salesBook.editCustomer, { ...reachedByDriver, id: other.id, phone: old })
  expect((await chen(salesBook.companyDetail, other)).contactInfos).toMatchObject([{ phone: driver.phone }])
})

test('a visit keeps the time of its first call', async () => {
  const { id: visitId } = await plan(2)
  // The empty time comes first and must not block the real one after it. Of the two real times the
  // earlier call was recorded first, and 09:30 must not replace it.
  for (const contractTime of ['', '2026-12-16 09:00:00', '2026-12-16 09:30:00'])
    await chen(api.recordCall, { visitId, contractTime })
  await refused(zhou(api.recordCall, { visitId, contractTime: '' }), '只能操作自己的拜访')
  expect((await detail(visitId)).responseTime).toBe('2026-12-16 09:00:00')
})

/**
 * Points lie on one meridian, where a tenth of a degree of latitude is about 11.13 km. The
 * expected distances below can be worked out from that.
 */
const stop = (latitude: number, time = '') => ({ longitude: 120.2, latitude, actTime: `2026-12-16 ${time}` })
const inTwoDatums: Partial<Visit> = {
  departAddress: { ...stop(30.3), datum: 'WGS-84' },
  startAddress: { longitude: '', latitude: '' },
  endAddress: { ...wgs84ToGcj02(120.2, 30.2), datum: 'GCJ-02' },
}
// The first row has one end in each datum, so the points must be brought to the same one before
// measuring; the empty start is skipped. In the last row the order by time is 30.4, 30.3, 30.2,
// 30.1, which makes 0.3 degrees or 33.4 km. Taking departure, start and then the stops as listed
// would give 0.5 degrees, about 55.7 km.
test.each<[string, Partial<Visit>, number]>([
  ['joins points of two datums', { ...inTwoDatums, selfDrive: 1 }, 11.13],
  ['counts only where the user drove', { ...inTwoDatums, selfDrive: 0 }, 0],
  [
    'takes the stops in the order of the way, also those before the start',
    {
      selfDrive: 1,
      departAddress: stop(30.4, '08:00:00'),
      startAddress: stop(30.2, '09:00:00'),
      midPoints: [stop(30.3, '08:30:00'), stop(30.1, '09:30:00')].map(address => ({
        address,
        attachments: [],
      })),
    },
    33.4,
  ],
])('mileage %s', (_, trip, kilometres) => {
  const visit = { memberId: 1, visitType: 1, status: 3, createTime: '', ...trip }
  expect(milesOf(visit)).toBeCloseTo(kilometres, 2)
})

/**
 * Clears the visits the salesperson already has, for tests that compare his whole list or need to
 * know that no earlier trip is still open.
 */
function removeOwnVisits() {
  for (const { id } of salesVisits.visits.where('memberId', chen.member.id)) salesVisits.visits.remove(id)
}

test('what waits is listed first, the nearest on top, and mileage counts for its day and its month', async () => {
  const { visits } = salesVisits
  removeOwnVisits()
  // Three finished drives of 0.1 degrees, about 11.13 km each: one last month, one yesterday and
  // one today.
  const drives = ['2026-11-30', '2026-12-15', '2026-12-16'].map(day => {
    const trip = { beginTime: `${day} 08:00:00`, createTime: `${day} 07:00:00`, selfDrive: 1 as const }
    const [departAddress, endAddress] = [30.2, 30.3].map(latitude => ({ longitude: 120.2, latitude }))
    const { id: memberId } = chen.member
    return visits.insert({ memberId, visitType: 1, status: 3, ...trip, departAddress, endAddress }).id
  })
  // The farther visit is made first, so the expected order can't come from the order of insertion.
  const [far, near] = [(await plan(1)).id, (await plan(1, await newCustomer('乙车队'))).id]
  visits.update(far, { planAddress: { actTime: '2026-12-17 09:00:00' } })
  const { data, message } = await chen(api.visitList, page)
  // Waiting visits go by the nearest date first, finished ones by the latest first, hence the
  // reversed drives.
  expect(data.list.map(one => one.id)).toEqual([near, far, ...drives.toReversed()])
  // The totals travel as JSON text in the message of the answer, beside the list.
  const { selfDriveDayMiles, selfDriveMonthMiles } = JSON.parse(message!)
  // The day counts today's drive, 11 km. The month adds yesterday's, 22.3 km in all and 22 when
  // rounded; the drive in November is left out.
  expect([selfDriveDayMiles, selfDriveMonthMiles].map(Math.round)).toEqual([11, 22])
})

test('no save after the departure turns a visit into a self-drive one', async () => {
  const { id } = await plan(1)
  // The answer is given before the departure. The save after it is taken without an error, but the
  // stored 0 has to remain.
  await chen(api.newVisitUpdate, { id, selfDrive: 0 })
  await chen(api.newVisitDepart, { id })
  await chen(api.newVisitUpdate, { id, selfDrive: 1 })
  expect(await detail(id)).toMatchObject({ selfDrive: 0 })
})

test('while the trip home is open no other visit begins, and what has ended is not cancelled or moved', async () => {
  removeOwnVisits()
  const [{ id }, next] = [
    await plan(1, await newCustomer('甲车队')),
    await plan(1, await newCustomer('乙车队')),
  ]
  await chen(api.newVisitUpdate, { id, selfDrive: 1 })
  await chen(api.newVisitDepart, { id })
  await chen(api.newVisitStart, { id })
  const stopAt = (address: string) =>
    chen(api.addMidPoint, {
      id,
      address: { ...emptyAddress(), ...hangzhou, address, actTime: '2026-12-16 10:00:00', remark: '加油' },
      attachments: [{ url: demoPhoto('现场') }],
    })
  for (const address of ['收费站', '桥头', '加油站']) await stopAt(address)
  // The stop in the middle is removed, so the check below also shows that the other two keep their
  // order.
  const [, mistaken] = (await detail(id)).midPoints!
  await chen(api.deleteMidPoint, { id, ...mistaken })
  expect((await detail(id)).midPoints!.map(one => one.address.address)).toEqual(['收费站', '加油站'])
  // Saying that this was the last visit opens the trip home, and it is still open when the next
  // visit tries to depart.
  await chen(api.newVisitUpdate, { id, ...end, isLastVisit: 1 })

  await refused(chen(api.newVisitDepart, next), '请先结束上一段拜访的回程')
  // The refused departure must leave no trace: the other visit is still merely planned.
  expect(await detail(next.id)).toMatchObject({ status: 0 })
  await refused(chen(api.newVisitcancel, { id }), '当前状态不能取消拜访')
  await refused(stopAt('服务区'), '拜访已结束，不能修改打卡点')
})

test('the way home can be told later, too, unless another visit follows, and holds up none', async () => {
  removeOwnVisits()
  const planFor = async (name: string) => plan(1, await newCustomer(name))
  // Takes a self-driven visit through all its steps and says at the end that it isn't the last
  // one, so no trip home is announced.
  async function visitWith(name: string) {
    const { id } = await planFor(name)
    await chen(api.newVisitUpdate, { id, selfDrive: 1 })
    await chen(api.newVisitDepart, { id })
    await chen(api.newVisitStart, { id })
    await chen(api.newVisitUpdate, { id, ...end, isLastVisit: 0 })
    return id
  }
  const id = await visitWith('甲车队')
  // In the list, 0 means that the trip home can still be told. The default is the first visit;
  // later calls pass another id.
  const isReturning = async (visitId = id) => (await listed(visitId)).hasEndTrip === 0
  expect(await isReturning()).toBe(true)
  const another = await planFor('乙车队')
  // Merely planning another visit takes the offer away, and cancelling that one brings it back. So
  // the answer has to be worked out from the visits there are at the moment, not stored once at
  // the end.
  expect(await isReturning()).toBe(false)
  expect(await chen(api.checkVisitNotice, { visitId: another.id })).toMatchObject({ flag: true })
  await chen(api.newVisitcancel, another)
  expect(await isReturning()).toBe(true)

  const home = '江南大道1号'
  const returnTripAddress = {
    ...hangzhou,
    area: '',
    areaName: '',
    address: home,
    fullAddress: home,
    longitude: 120.2,
    latitude: 30.2,
    actTime: '2026-12-16 18:00:00',
  }
  await chen(api.finishReturnTrip, { visitId: id, returnTripAddress, returnTripAttachments: [] })
  expect(salesVisits.visits.get(id)!.returnTrip!.address).toMatchObject({ address: home })
  expect(await isReturning()).toBe(false)

  // One minute puts the second outing after the first in time, as both would otherwise begin at
  // the same moment.
  setClock(now() + 60_000)
  const later = await visitWith('丙车队') // after the trip home, he sets out again
  expect(await isReturning(later)).toBe(true)
  await chen(api.finishReturnTrip, { visitId: later, returnTripAddress, returnTripAttachments: [] })
  expect([await isReturning(later), await isReturning()]).toEqual([false, false])
  // A day ends with one trip home. The later one takes the place of the earlier, which is gone
  // from its visit and isn't offered there again.
  expect(salesVisits.visits.all(one => Boolean(one.returnTrip)).map(one => one.id)).toEqual([later])
})

test('the last report of a year names the first day after New Year and its weekend as the next to work on', async () => {
  setClock('2026-12-31 17:00')
  // The 31st is a Thursday. Friday is New Year's Day and the weekend follows, which leaves Monday
  // the 4th.
  expect((await chen(queryMyDailyReport, { queryDate: '2026-12-31' }))!.nextWorkDate).toBe('2027-01-04')
})

test('the daily report counts the finished visits and their expenses', async () => {
  const report = () => chen(queryMyDailyReport, { queryDate: '2026-12-16' })
  // The person may already have finished visits that day, so the counts and sums below are
  // compared with this state and not with fixed numbers.
  const before = (await report())!
  const { id } = await plan(2)
  await chen(api.newVisitUpdate, {
    id,
    visitExpenseList: [{ amount: '35.5', remark: '快递' }],
    ...end,
  })
  expect((await report())!.finishedVisitList).toHaveLength(before.finishedVisitList!.length + 1)
  // The amount was sent as text. It must be added as a number, or the sum would become a joined
  // string.
  expect((await report())!.expenseAmountSum).toBe(before.expenseAmountSum! + 35.5)

  const at = (time: string) => ({ address: '', actTime: `2026-12-16 ${time}:00` })
  // A second starting point for the hours, taken when the visit has ended but before its times are
  // set by hand.
  const withoutTimes = (await report())!
  salesVisits.visits.update(id, {
    departAddress: at('08:00'),
    startAddress: at('09:30'),
    endAddress: at('13:30'),
    returnTrip: { ...salesVisits.visits.get(id)!.returnTrip!, address: at('14:30') },
  })
  const { tripHour, visitHour } = (await report())!
  // The way there takes from 08:00 to 09:30 and the way back from 13:30 to 14:30, so 1.5 and 1
  // hours. The four hours between are the visit itself.
  expect(tripHour! - withoutTimes.tripHour!).toBeCloseTo(2.5)
  expect(visitHour! - withoutTimes.visitHour!).toBeCloseTo(4)

  const address = { address: '', actTime: '2026-12-17 08:00:00' }
  salesVisits.visits.update(id, { returnTrip: { ...salesVisits.visits.get(id)!.returnTrip!, address } })
  // A return dated the next day adds nothing, and only the 1.5 hours of the way there are left.
  // Otherwise a forgotten trip home would count the whole night.
  expect((await report())!.tripHour! - withoutTimes.tripHour!).toBeCloseTo(1.5)
})

test("today's report and yesterday's can be written, no earlier one", async () => {
  const write = (reportDate: string) => refusal(chen(saveMyDailyReport, { reportDate, summaryText: '总结' }))
  // The word 'taken' is what the helper gives for a call that isn't refused. With the clock at the
  // 16th, the 14th is the first day that is too old.
  expect(await Promise.all(['2026-12-16', '2026-12-15', '2026-12-14'].map(write))).toEqual([
    'taken',
    'taken',
    '该日报已不能修改',
  ])
})

test('a plan for tomorrow is taken until the end of that day', async () => {
  const place = { province: '33', city: '', area: '', address: '', cityValue: '浙江省' }
  const people = { intervieweePosition: '', intervieweeName: '', intervieweePhone: '' }
  const { id: customerId } = await chen(salesBook.addCustomer, { customerCate: 2, name: '测试车队' })
  const card = { customerId, customerName: '', visitType: '1', planResult: '看车', ...place, ...people }
  // Several cards can be sent at once, so the refusal below names the position of the card it is
  // about.
  const sent = () => refusal(chen(tomorrowPlan, [{ ...card, planVisitTime: '2026-12-17 23:50:00' }]))
  // It is now five past midnight, and the plan written for tomorrow is for today. It must still be
  // taken, since the day it names isn't over.
  setClock('2026-12-17 00:05')
  expect(await sent()).toBe('taken')
  setClock('2026-12-18 00:05')
  expect(await sent()).toBe('拜访1的拜访日期不能早于今天（2026-12-18）')
})

test("a search among the to-dos doesn't give away a hotline customer's hidden digits", async () => {
  const visit = salesVisits.visits.find(
    one =>
      isOpen(salesVisits, one) &&
      salesVisits.todos.where('customerId', one.customerId).some(todo => todo.memberId === chen.member.id),
  )!
  const phone = '13700001234'
  // Without contacts, the customer's own number is the only one the search could match.
  salesMarket.customers.update(visit.customerId!, { phone, contactInfos: [] })
  const found = async (customerName: string) => {
    const { count } = await chen(salesTodoApi.visitPendingList, { status: 1, customerName, ...page })
    return sum(Object.values(count!)) > 0
  }
  salesVisits.visits.update(visit.id, { source: 1 })
  // The digits searched for are the 7 and the four zeros after it, and those zeros are what a
  // masked number hides. For an ordinary visit a part of the number is enough.
  expect(await found('70000')).toBe(true)
  salesVisits.visits.update(visit.id, { source: 2 })
  // For a hotline visit a part finds nothing, as one could otherwise guess the hidden digits one
  // after another. Whoever enters the whole number knows it already and still gets the result.
  expect([await found('70000'), await found(phone)]).toEqual([false, true])
})

test('a to-do takes only a completed visit to its customer, is open again when rejected, or ends with a visit', async () => {
  const { list } = (await chen(salesTodoApi.visitPendingList, { status: 1, ...page })).list
  // The times sort as text, so a sorted copy of the same list shows that the earliest deadline
  // comes first.
  expect(list.map(one => one.overdueTime)).toEqual(list.map(one => one.overdueTime).sort())
  // The two kinds settle in different ways: the first ends with a visit to the customer, the
  // second has to be submitted with a visit and is then decided by somebody else.
  const [byVisit, todo] = [101, 301].map(kind => list.find(one => one.subType === kind)!)
  const { customerId } = salesVisits.todos.get(todo.id)!
  const statusOf = async ({ id }: { id: number }) =>
    (await chen(salesTodoApi.visitPendingDetail, { id })).status
  const { id } = (await chen(api.visitList, { ...page, nameOrPhone: byVisit.customerName, status: 2 })).data
    .list[0]
  const pending = await todosOf(chen, '流失预警')
  expect(pending.map(one => one.appUrl)).toContain(`/marketing/crm/visitToDo/details?id=${todo.id}`)
  const submit = () => chen(salesTodoApi.visitPendingSubmit, { id: todo.id, visitId: id, summary: '已解决' })
  expect(await refusal(submit())).toBe('只能关联已完成的拜访')

  await chen(api.newVisitStart, { id })
  await chen(api.newVisitUpdate, { id, ...end })
  // The visit is completed by now, but it was to the customer of the other to-do. Its customer is
  // changed in the store next, so that the same submission can succeed.
  expect(await refusal(submit())).toBe('请关联对该客户的拜访')
  salesVisits.visits.update(id, { customerId })
  await submit()
  // The first was settled by the end of the visit and is at 5; the second waits at 4 for the
  // decision on its submission. It can't be submitted again meanwhile.
  expect([await statusOf(byVisit), await statusOf(todo)]).toEqual([5, 4])
  expect(await refusal(submit())).toBe('该待办不能提交')
  const receiver = { accountId: cast.secondSalesperson.memberId, accountName: cast.secondSalesperson.name }
  const transfer = { ...receiver, id: customerId, customerName: '', transferReason: '' }
  // While that decision is pending, the to-do isn't done, and so it holds up the transfer of the
  // customer.
  expect(await refusal(chen(salesBook.customerTransfer, transfer))).toMatch(/^此客户的拜访待办尚未完成/)
  const finished = await chen(salesTodoApi.visitPendingList, { status: 5, ...page })
  expect(finished.list.list[0].id).toBe(byVisit.id)
  const read = await zhou(salesTodoApi.visitPendingDetail, { id: todo.id })
  expect(read.summary).toBe('已解决')
  // The customer now has a finished to-do beside the pending one. Asking by customer instead of by
  // id must give the one that isn't settled.
  salesVisits.todos.update(byVisit.id, { customerId })
  const unsettled = await chen(salesTodoApi.visitPendingDetail, { customerId })
  expect(unsettled.id).toBe(todo.id)
  decideApproval('流失预警', 'reject', { comment: '请补充' })
  expect(await chen(salesTodoApi.visitPendingDetail, { id: todo.id })).toMatchObject({
    status: 1,
    rejectedReason: '请补充',
  })

  await submit()
  const { book } = salesVisits
  // The customer changes hands while the second submission is waiting, so the rejection has to go
  // to somebody who didn't write it.
  makeResponsible(book, customerWith(book, customerId), li.member.id)
  decideApproval('流失预警', 'reject', { comment: '请补充' })
  const passedOn = await li(salesTodoApi.visitPendingDetail, { id: todo.id })
  // The to-do is open for the new person and has lost its visit, which was his predecessor's and
  // not one he could submit.
  expect([passedOn.status, passedOn.visitId]).toEqual([1, undefined])
})

/**
 * Gives 'taken' or the text of the refusal, so the tests can compare both outcomes in the same
 * way.
 */
const applyForCard = (...card: Parameters<typeof replacementCard>) =>
  refusal(chen(salesReplacementApi.visitBuka, replacementCard(...card)))
/** An end for a missed visit, in the evening of its day. */
const eveningOf = ({ lastVisitTimeStr }: BukaCandidate) => `${lastVisitTimeStr.slice(0, 10)} 18:00:00`

test('replacement cards keep their four rules', async () => {
  // A cold visit that has timed out can't get a card at all, whatever end is given.
  const cold = (await chen(api.visitList, { ...page, status: 7 })).data.list.find(one => one.visitType === 5)!
  expect(await applyForCard(cold.id, '2026-12-13 18:00:00')).toBe('该拜访不能补卡')

  setClock('2026-12-17 10:00')
  const candidates = await chen(salesReplacementApi.getVisitBukaList)
  // Pairs a candidate with an end on its own day; spread into the call, it leaves room for the
  // attachments as a third argument.
  const evening = (nth: number) => [candidates[nth].id, eveningOf(candidates[nth])] as const
  // Ten past midnight belongs to the day after the visit, and a card may not end later than the
  // day itself.
  expect(await applyForCard(candidates[0].id, '2026-12-17 00:10:00')).toMatch('不能超过当天的24点')
  expect(await applyForCard(...evening(0), [])).toBe('请上传补卡凭证')
  expect(await applyForCard(...evening(0))).toBe('taken')
  const toCorrect = () => todosOf(chen, '补卡')
  // An application that is waiting for its decision gives nothing to correct. The reminder appears
  // with the rejection and goes again when the card is sent once more.
  expect(await toCorrect()).toEqual([])
  const refuse = () =>
    decideApproval(`超时关闭补卡：${candidates[0].customerName}`, 'reject', { comment: '照片不清楚' })
  refuse()
  const appUrl = `/marketing/crm/visit/addReplacementCard/index?visitId=${candidates[0].id}`
  expect(await toCorrect()).toMatchObject([{ appUrl }])
  expect(await applyForCard(...evening(0))).toBe('taken')
  expect(await toCorrect()).toEqual([])

  refuse()
  // Five applications are taken by the end of this loop, two of them for the first visit. With a
  // limit of 4 that works only if a repeated application for the same visit uses up no further
  // card.
  for (const nth of [1, 2, 3]) expect(await applyForCard(...evening(nth))).toBe('taken')
  expect(await toCorrect()).toEqual([]) // no replacement card is left
  // This visit has an application under way and is refused for that reason, before the monthly
  // limit is reached. The rejected one below would be allowed again, but for the limit.
  expect(await applyForCard(...evening(1))).toBe('该拜访不能补卡')
  expect(await applyForCard(...evening(0))).toBe('每月补卡总次数不能超过4次')

  // In January the limit starts anew, but the missed visit belongs to December and can't be
  // corrected any more, so the message is a different one.
  setClock('2027-01-02 10:00')
  expect(await applyForCard(...evening(0))).toBe('该拜访不能补卡')
})

test('whoever is asked for a replacement card reads what was applied for, without the whole number', async () => {
  setClock('2026-12-17 10:00')
  const [missed] = await chen(salesReplacementApi.getVisitBukaList)
  const { id: visitId, customerName } = missed
  const card = replacementCard(visitId, eveningOf(missed))
  // The number is replaced with a known one, to compare its masked form below.
  await chen(salesReplacementApi.visitBuka, { ...card, intervieweePhone: '13705705566' })
  const asked = await todosOf(zhou, customerName)
  const appUrl = `/marketing/crm/visit/replacementCardDetails/index?visitId=${visitId}`
  expect(asked.map(one => one.appUrl)).toContain(appUrl)
  const read = async (who: typeof chen) =>
    (await who(salesReplacementApi.bukaDetails, { visitId: String(visitId) })).busiData!
  const { endAddress, intervieweePhone } = await read(zhou)
  expect(endAddress!.remark).toBe('手机没电')
  // The applicant reads his own entry in full, while the manager who decides sees the middle four
  // digits masked. A colleague with no part in it is told that the visit doesn't exist.
  expect([(await read(chen)).intervieweePhone, intervieweePhone]).toEqual(['13705705566', '137****5566'])
  expect(await refusal(li(salesReplacementApi.bukaDetails, { visitId: String(visitId) }))).toMatch(
    '拜访不存在',
  )
})

test('a replacement card that is approved late plans no second visit beside the one made meanwhile', async () => {
  setClock('2026-12-17 10:00')
  const { visits } = salesVisits
  const [missed] = await chen(salesReplacementApi.getVisitBukaList)
  const { id, customerName } = missed
  // The missed visit already says that another should follow on the 20th, which its completion
  // would normally plan.
  const late = visits.update(id, { nextVisit: 1, nextVisitType: 1, nextVisitTime: '2026-12-20 10:00:00' })
  const open = () => visits.where('customerId', late.customerId).filter(one => isOpen(salesVisits, one))
  // Other open visits to the customer are removed, so that the one inserted below is the only one
  // that can stand in the way.
  for (const one of open()) visits.remove(one.id)

  expect(await applyForCard(id, eveningOf(missed))).toBe('taken')
  const planAddress = { ...emptyAddress(), actTime: '2026-12-18 10:00:00' }
  const { memberId, customerId } = late
  const made = visits.insert({ memberId, customerId, visitType: 1, status: 0, createTime: '', planAddress })
  // The card needs two decisions in a row, one at each level; the visit is completed only after
  // the second.
  for (const _ of ['经理', '分总']) decideApproval(`超时关闭补卡：${customerName}`)
  expect(visits.get(id)!.status).toBe(3)
  expect(open()).toEqual([made])
  expect(visits.get(id)!.nextVisitId).toBeUndefined() // the next visit wasn't planned with this one

  const saidNothing = { nextVisit: undefined, nextVisitType: undefined, nextVisitTime: undefined }
  // The answer about the next visit is taken back in the store, to see whether a later save
  // without an answer would plan one after all.
  visits.update(id, saidNothing)
  await chen(api.newVisitUpdate, { id, nextVisit: unanswered, visitContent: '谈了两台车' })
  expect(open(), 'after a later save').toEqual([made])
})

// Visits with no version and those of version 1 must both show the text of the card as their
// summary, so the test runs once for each.
test.each([undefined, 1])(
  'what was applied for a missed visit of version %s is told as its summary, and settles what waited for it',
  async version => {
    setClock('2026-12-17 10:00')
    const [missed] = await chen(salesReplacementApi.getVisitBukaList)
    const { id, customerName } = missed
    const { memberId, customerId = 0 } = salesVisits.visits.update(id, { version })
    const firstVisit = {
      subType: todoTypes.firstVisit,
      content: '',
      createTime: '',
      overdueTime: '2026-12-20',
    }
    // Two to-dos for the same customer and person differ only in their kind. An approved card
    // settles the first visit, but a complaint must stay open and unchanged.
    const [todo, complaint] = [firstVisit, { ...firstVisit, subType: todoTypes.complaint }].map(one =>
      salesVisits.todos.insert({ memberId, customerId, state: 'open', ...one }),
    )
    expect(await applyForCard(id, eveningOf(missed))).toBe('taken')
    for (const _ of ['经理', '分总']) decideApproval(`超时关闭补卡：${customerName}`)
    expect((await chen(api.getVisitDetails, { id })).visitedRemark).toBe('谈了明年的采购')
    expect(salesVisits.todos.get(todo.id)).toMatchObject({ state: 'done', visitId: id })
    expect(salesVisits.todos.get(complaint.id)).toEqual(complaint)
  },
)

test("a month's last visits, closed at midnight, get their cards in the next one", async () => {
  setClock('2026-12-31 10:00')
  // The list is read while it is still December, before the day in question is over.
  await chen(api.visitList, { ...page, status: 0 })
  setClock('2027-01-01 08:00')
  const days = (await chen(salesReplacementApi.getVisitBukaList)).map(one =>
    dayOf(salesVisits.visits.get(one.id)!),
  )
  // A visit of the 31st is closed when January begins and can therefore still get a card in that
  // month. Missed visits of earlier days must not be among the candidates.
  expect(new Set(days)).toEqual(new Set(['2026-12-31']))
})

test('a visit that is completed late plans no next one in the past', () => {
  // Both visits have a customer and no follow-up yet, so whether one gets a nextVisitId depends on
  // the date alone.
  const [visit, later] = salesVisits.visits.all(one => Boolean(one.customerId) && !one.nextVisitId)
  const next = { nextVisit: 1, nextVisitType: 1 } as const
  const planned = ({ id }: { id: number }, nextVisitTime: string) => {
    afterCompletion(salesVisits, salesVisits.visits.update(id, { ...next, nextVisitTime }))
    return Boolean(salesVisits.visits.get(id)!.nextVisitId)
  }
  // The years lie far on either side of the clock, so the outcome doesn't hinge on the exact day.
  // The first visit is completed all the same, just without a follow-up.
  expect([planned(visit, '2020-01-01 10:00:00'), planned(later, '2040-01-01 10:00:00')]).toEqual([
    false,
    true,
  ])
})
