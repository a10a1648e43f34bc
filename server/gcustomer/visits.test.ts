/*
 * Tests visits and month plans abroad through their API, mostly as the representative. The helper
 * plan creates a visit and gives its id, detail reads it back, and the tests move the clock in
 * between to see what a new day changes. Many cases rest on the distance between China and UTC-5,
 * thirteen hours, which often puts the two on different dates. Some tests also look into the
 * collections, to find customers or to set up states.
 */
import { beforeEach, expect, test } from 'vitest'
import { internationalBook } from '@/api/gcustomer/crm'
import { internationalPlanApi, notSelfCustomer } from '@/api/gcustomer/monthPlans'
import { checkSound, checkSoundQuality, internationalVisitApi as api } from '@/api/gcustomer/visits'
import { salesPlanApi } from '@/api/marketing/monthPlans'
import type { PlanCustomer } from '@/api/monthPlans'
import type { NewVisit } from '@/api/visits'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { decideApproval, person, refused, todosOf } from '@server/testing'
import { internationalCast } from './cast'
import { internationalMarket } from './customers'
import { masterCustomers } from './masterData'
import { internationalVisits } from './visits'

const { representative, otherRegion } = internationalCast
let ask: ReturnType<typeof person>

// Tests move the clock, so each starts again at 16:00 in China, which is 03:00 on the same day in
// UTC-5.
beforeEach(() => {
  setClock('2026-12-26T16:00:00+08:00')
  ask = person(representative)
})

const customer = (name: string) => internationalMarket.customers.only({ name })
const sapNumberOf = (mcs_name: string) => masterCustomers.only({ mcs_name }).mcs_sapnumber
/**
 * An hour after the starting time: 17:00 in China, 09:00 UTC and 04:00 in UTC-5.
 */
const address = { actTime: '2026-12-26T17:00:00+08:00', timezone: 'UTC-5' }
/**
 * Version 3 turns on the rules for zones, voices and trips home. The default type needs a
 * customer, and more comes last so that a test can replace any of the fields.
 */
const plan = (more: Partial<NewVisit>) =>
  ask(api.newAddVisit, { visitType: 1, version: 3, goalList: [{ goal: '洽谈报价' }], address, ...more })
const detail = (id: number) => ask(api.newVisitDetail, { id })

// Type 4 needs no customer, so its cases get as far as the zone and the date. In the last one,
// noon in China is 23:00 on 25 December in UTC-5, a day too early there although the date in China
// is right.
test.each([
  [{}, '请选择客户名称'],
  [{ sapNumber: '1' }, '请选择客户名称'],
  [{ visitType: 4, address: { ...address, timezone: 'UTC+15' } }, '时区格式无效'],
  [{ visitType: 4, address: { actTime: address.actTime } }, '时区格式无效'],
  [
    { visitType: 4, address: { ...address, actTime: '2026-12-26T12:00:00+08:00' } },
    '拜访日期不能早于今天（2026-12-26）',
  ],
])('the plan %j is refused', (more, message) => refused(plan(more), message))

test("a company of the master data enters the book, unless it is there as somebody's", async () => {
  // The book already has this company under another member. The visit is linked to that customer,
  // and no second one is created.
  const known = await detail(await plan({ sapNumber: sapNumberOf('沙丘干线物流') }))
  expect(known).toMatchObject({
    customerId: customer('沙丘干线物流').id,
    mcsName: '沙丘干线物流',
    owner: false,
  })
  expect(customer('沙丘干线物流').accountId).toBe(otherRegion.memberId)

  // This name isn't in the book, so planning the visit creates the customer, as a company that
  // belongs to the visitor.
  masterCustomers.insert({ mcs_sapnumber: '7', mcs_name: '安第斯矿运', organisations: [] })
  const { customerId } = await detail(await plan({ sapNumber: '7' }))
  expect(customer('安第斯矿运')).toMatchObject({
    id: customerId,
    customerCate: '2',
    accountId: representative.memberId,
  })
})

test("who visits another region's customer may read it and add a contact, but not change it", async () => {
  const { id } = customer('沙丘干线物流')
  const read = () => ask(internationalBook.companyDetail, { id })
  // Before the visit is planned, the customer can't even be read. Planning it is what admits the
  // visitor.
  await refused(read(), '客户不存在，或您无权查看')

  await plan({ sapNumber: sapNumberOf('沙丘干线物流') })
  const emails = ['faisal@example.com', 'namesake@example.com']
  // The two contacts differ only in their email, which shows that a shared name doesn't merge
  // them.
  const added = (email: string) => ({
    customerId: id,
    customerCate: '2',
    contactInfos: [{ name: 'Faisal', phone: '', email }],
  })
  // One after the other, since the order of the contacts is checked below.
  for (const email of emails) await ask(api.addContact, added(email))
  const record = await read()
  expect(record.canModify).toBe(false)
  expect(record.contactInfos!.slice(-2).map(one => one.email)).toEqual(emails)
  // Sending the first contact again answers with that contact and not with its later namesake.
  expect((await ask(api.addContactTwo, added(emails[0]))).email).toBe(emails[0])
})

test("times and days are those of the visit's zone", async () => {
  const id = await plan({ visitType: 4 })
  await ask(api.newVisitStart, { id })
  // The same instant is given in UTC for planVisitTime and in the visit's zone for the addresses.
  expect(await detail(id)).toMatchObject({
    planVisitTime: '2026-12-26T09:00:00+00:00',
    planAddress: { actTimeLocalStr2: '2026-12-26 04:00:00' },
    startAddress: { actTimeLocalStr: expect.stringMatching(/^2026-12-26 03:00:\d\d\(UTC-5\)$/) },
  })
  // In UTC-5 it is 23:59 on 26 December, the last minute of the visit's day, while China is well
  // into the next.
  setClock('2026-12-27T12:59:00+08:00')
  const { data, message } = await ask(api.visitList, { status: 6, pageNum: 1, pageSize: 50 })
  expect(data.list.find(one => one.id === id)).toMatchObject({
    visitStatus: 2,
    planVisitTime: '2026-12-26T09:00:00+00:00',
  })
  expect(JSON.parse(message!).timeZone).toBe('UTC-5')
})

test('a visit takes the zone in which it begins, and can be ended after its day, unlike one that waits', async () => {
  const home = { ...address, timezone: 'UTC+8' }
  // Both visits are planned alike, and only the first is begun, so the later difference in status
  // comes from that alone.
  const [begun, waiting] = [
    await plan({ visitType: 4, address: home }),
    await plan({ visitType: 4, address: home }),
  ]
  // The zone is sent while the visit still waits, because the start address is the one that can be
  // filled in at that stage.
  const startingIn = (timezone: string) => ask(api.newVisitUpdate, { id: begun, startAddress: { timezone } })
  await refused(startingIn('UTC+15'), '时区格式无效')
  await startingIn('UTC-5')
  await ask(api.newVisitStart, { id: begun })
  const planVisitTime = '2026-12-26T09:00:00+00:00'
  // The change of zone moves no instant: 17:00 in China is now shown as 04:00, and planVisitTime
  // stays as it was.
  expect(await detail(begun)).toMatchObject({
    timeZone: 'UTC-5',
    planVisitTime,
    planAddress: { actTime: '2026-12-26 04:00:00' },
    startAddress: { actTime: expect.stringMatching(/^2026-12-26 03:00/) },
  })

  // Forty hours after the planned time, the day is over in UTC-5 as well, where it is 20:00 on 27
  // December. The waiting visit has expired, and the begun one is still open.
  setClock('2026-12-28T09:00:00+08:00')
  expect([(await detail(begun)).status, (await detail(waiting)).status]).toEqual([2, 5])
  // The end is refused until the report has its content, and the refusal leaves the visit open.
  await refused(ask(api.newVisitFinish, { id: begun }), '请填写拜访内容')
  await ask(api.newVisitUpdate, { id: begun, visitContent: '已沟通', visitedRemark: '已办妥' })
  await ask(api.newVisitFinish, { id: begun })
  expect(await detail(begun)).toMatchObject({ status: 3, visitedRemark: '已办妥', planVisitTime })
})

test('a visit that was planned at home can begin on its day abroad', async () => {
  const id = await plan({
    visitType: 4,
    address: { actTime: '2026-12-26T22:00:00+08:00', timezone: 'UTC+8' },
  })
  // The date in China has moved on, but only six hours have passed since the planned time, and a
  // waiting visit expires after a full day. In UTC-5 it is 15:00 on 26 December.
  setClock('2026-12-27T04:00:00+08:00')
  expect(await detail(id)).toMatchObject({ status: 1, canEdit: true })
  // Must come before the start, which then falls on the planned day in the new zone.
  await ask(api.newVisitUpdate, { id, startAddress: { timezone: 'UTC-5' } })
  await ask(api.newVisitStart, { id })
  expect(await detail(id)).toMatchObject({
    status: 2,
    planAddress: { actTime: '2026-12-26 09:00:00' },
    startAddress: { actTime: expect.stringMatching(/^2026-12-26 15:00/) },
  })
})

test('a hotline order abroad that was called stays open until its day has ended there, too', async () => {
  const id = await plan({ visitType: 2, sapNumber: sapNumberOf('沙丘干线物流'), planResult: '回电' })
  // Set directly in the collection, as the plan made above doesn't carry this source.
  internationalVisits.visits.update(id, { source: 2 })
  await ask(api.recordCall, { visitId: id, contractTime: '' })
  // 20:00 on 26 December in UTC-5, still the visit's day. The next step of the clock is 20:00 on
  // the 27th there.
  setClock('2026-12-27T09:00:00+08:00')
  expect((await detail(id)).canEdit).toBe(true)
  setClock('2026-12-28T09:00:00+08:00')
  expect((await detail(id)).canEdit).toBe(false)
})

test('a voice that is recorded at once is judged, and stays as it was at the end', async () => {
  const id = await plan({
    visitType: 2,
    planResult: '回访',
    goalList: [{ goal: '' }],
    customerId: customer('林查班海岬港务').id,
  })
  const saying = (content: string) => ({ id, customerVoiceList: [{ filled: 1 as const, content }] })
  // Without a voice entry, filled is undefined, and the end asks for a decision first.
  await refused(ask(api.newVisitFinish, { id }), '请选择是否补录')
  expect(await ask(checkSound, saying('天气不错'))).toMatchObject([{ flag: false }])
  // checkSound returns only judgements that failed, so an empty list means that the topic was
  // recognised. checkSoundQuality returns its judgement in any case, and also looks at the length.
  expect(await ask(checkSound, saying('续航短'))).toEqual([])
  expect(await ask(checkSoundQuality, saying('续航短'))).toMatchObject([{ flag: false }])
  // A voice that is too short can be saved. Only the end of the visit refuses it.
  await ask(api.newVisitUpdate, saying('续航短'))
  await refused(ask(api.newVisitFinish, { id }), /过于简单/)

  const good = saying('两台牵引车在雨季的山路上续航下降明显，希望派人上门检查。')
  await ask(api.newVisitUpdate, good)
  await ask(api.newVisitFinish, { id })
  // Accepted without an error but without effect on the voice: once a visit has ended, a voice
  // with filled 1 is kept as stored.
  await ask(api.newVisitUpdate, saying('改口'))
  expect(await detail(id)).toMatchObject({ ...good, hasReturnTrip: 0 })
})

test('a plan reaches its target exactly, and loses no row without a reason', async () => {
  const { list } = await ask(internationalPlanApi.monthVisitList, { year: 2026, pageNum: 1, pageSize: 1 })
  const { id, visitMonth, customerList } = await ask(internationalPlanApi.visitPlanDetail, { id: list[0].id })
  // By default the rows go into a new plan for January 2027, as month replaces the id and the
  // month of the existing one. An empty object for month saves the existing plan instead.
  const submit = (rows: PlanCustomer[], month: object = { id: null, visitMonth: '2027-01' }) =>
    ask(internationalPlanApi.visitPlanSave, { id, visitMonth, ...month, customerList: rows, isSubmit: true })
  // Takes the first customers of the existing plan as new rows, one for each goal.
  const aiming = (...goals: number[]) => goals.map((goal, nth) => ({ ...customerList[nth], id: null, goal }))

  // A total of 200.3 falls short, and 200.4 below is enough.
  await refused(submit(aiming(100.1, 100.2)), '填报目标不得少于下达目标，请返回修改')
  await refused(submit([{ ...aiming(200.4)[0], stationCount: -1 }]), '充换电站数量不能小于0')
  expect(await submit(aiming(100.1, 100.3))).toEqual({ code: 1 })
  // Marks the third row of the existing plan as removed without giving a reason.
  await refused(submit(customerList.with(2, { ...customerList[2], optType: '3' }), {}), /理由/)

  // The first customer is the representative's own and the second belongs to the other region, so
  // only the second comes back.
  const [own, foreign] = ['红河联运', '沙丘干线物流'].map(name => customer(name).id)
  expect(await ask(notSelfCustomer, { customerIdList: `${own},${foreign}` })).toEqual([foreign])
})

// Runs the same steps against the plans abroad and those at home, each with its own manager.
test.each([
  ['顾远航', internationalCast.manager, internationalPlanApi],
  [cast.salesperson.name, cast.provinceManager, salesPlanApi],
])("the waiting demo plan of %s stands in the manager's to-dos", async (name, manager, plans) => {
  const condition = `拜访计划：${name}`
  const listed = (queryType: 'MY_PENDING' | 'MY_FINISH') => todosOf(person(manager), condition, queryType)
  const [todo, ...others] = await listed('MY_PENDING')
  expect(others).toEqual([])
  // The to-do's link ends in the plan's id, which must open the plan for the manager.
  const id = todo.appUrl!.split('id=')[1]
  expect(await person(manager)(plans.visitPlanDetail, { id })).toMatchObject({ status: 200 })

  decideApproval(condition)
  expect(await listed('MY_PENDING')).toEqual([])
  // The same to-do moves from the pending list to the finished one, keeping its id.
  expect(await listed('MY_FINISH')).toContainEqual(expect.objectContaining({ id: todo.id }))
})

test('a visit names its customer as he is called now', async () => {
  const person = { customerCate: 3, name: 'Budi Santosa', phone: '812555001', nationName: '+62' }
  const { id: customerId } = await ask(internationalBook.addCustomer, person)
  const id = await plan({ customerId })
  // Changes only the customer. The visit shows the new name because it looks it up in the book
  // each time it is shown.
  await ask(internationalBook.editCustomer, { ...person, id: customerId, name: 'Budi Santoso Jr' })
  const { list } = (await ask(api.visitList, { pageNum: 1, pageSize: 100 })).data
  const names = [await detail(id), list.find(one => one.id === id)!].map(one => one.mcsName)
  expect(names).toEqual(['Budi Santoso Jr', 'Budi Santoso Jr'])
})
