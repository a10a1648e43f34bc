/*
 * Tests the tenant side through its endpoints, each call made as one of four members: officer,
 * colleague, manager and director. The tests cover customers and their merging, receptions and
 * cold visits, the demand that travels between a customer and his visits, and approvals. They
 * start from the demo data and add customers, mostly under one fixed name. That works only because
 * each test finds the data fresh, without what earlier ones have stored.
 */
import { describe, expect, test } from 'vitest'
import type { CustomerSave, PropertyDemand } from '@/api/customerBook'
import {
  editCompanyName,
  qryAuditRecordNew,
  queryMonthlyStatistics,
  tenantBook as book,
  tenantReplacementApi,
  tenantTodoApi,
  tenantVisitApi as visits,
} from '@/api/tenantMarketing/crm'
import { coldVisits, receptions, type Encounter } from '@/api/tenantMarketing/encounters'
import { nowText, setClock } from '@server/core/clock'
import { companyNamed } from '@server/marketing/companies'
import { joinedDemand } from '@server/marketing/customerBook/merging'
import { decideApproval, person, refusal, refused, todosOf } from '@server/testing'
import { tenantCast } from './cast'
import { demoDemand, demoPlace } from './demoCustomers'

const { officer, colleague, manager, director } = tenantCast
/**
 * Each of these is a function that calls an endpoint as that member, so the name before a call
 * tells whose rights are tested.
 */
const [shen, lu, fang, yuan] = [officer, colleague, manager, director].map(one => person(one))
const page = { pageNum: 1, pageSize: 50 }
const month = () => nowText().slice(0, 7)

/**
 * A company that passes all checks, so that a test can spoil or replace just the field it is
 * about.
 */
const company = (more: Partial<CustomerSave> = {}): CustomerSave => ({
  customerCate: 1,
  name: '新租户',
  industriesClass: '1',
  cusProperty: '17',
  orgSale: 4,
  ...more,
})
const workshop = { demandCurrentUse: '1', demandArea: '2500' }

describe('customers', () => {
  test('keep their own fields, and get their level from them whatever is sent', async () => {
    // The level 1 that is sent must be ignored: with property '17' and only a use and an area
    // known, the server works out 3.
    const { id } = await shen(book.addCustomer, company({ level: 1, customerDemandZsyDTO: workshop }))
    expect(await shen(book.companyDetail, { id })).toMatchObject({ level: 3, industriesClass: '1' })
    // An empty demand clears nothing. The workshop stays, and the new properties alone lift the
    // level from 3 to 1.
    await shen(book.editCustomer, company({ id, cusProperty: '15,16', customerDemandZsyDTO: {} }))
    expect(await shen(book.companyDetail, { id })).toMatchObject({ level: 1, customerDemandZsyDTO: workshop })
    expect((await shen(book.getCustomerList, page)).list[0].cusProperty).toBe('15,16')
  })

  test.each<[Partial<CustomerSave>, string]>([
    [{ industriesClass: '' }, '请选择行业分类'],
    [{ customerCate: 5, phone: '123' }, '请输入正确的手机号'],
    [{ name: '杭州海川建材有限公司' }, '已有同名客户，责任人是沈嘉禾'],
    [{ customerDemandZsyDTO: { demandPrice: '-3' } }, '意向价格应为不小于0的数字'],
  ])('refuse %o', async (more, message) => {
    // Each row changes a valid company in one respect, so the message can come only from the check
    // meant.
    await refused(shen(book.addCustomer, company(more)), message)
  })

  test('let an assistant change the tabs but not the head, also by a merge', async () => {
    const { id } = await shen(book.addCustomer, company({ customerCate: 2 }))
    // The colleague owns this second customer, because a merge needs one to give up. It is a fleet
    // like the first, so that the category can't be what a refusal is about.
    const own = await lu(book.addCustomer, company({ customerCate: 2, name: '重复车队' }))
    await lu(book.inviteAssistant, { id, accountId: colleague.memberId, accountName: colleague.name })
    const name = '新租户'
    const change = { id, name, customerCate: 2, remark: '周三看房', customerDemandZsyDTO: workshop }
    // Three changes to the head, each tried by edit and by merge, make six refusals. The other
    // fields in the same request are allowed ones, so a single forbidden field must stop the whole
    // save.
    for (const head of [{ name: '改名' }, { customerCate: 3 }, { orgSale: 1 }])
      for (const save of [book.editCustomer, book.mergeUpdate])
        await refused(lu(save, { ...change, ...head, mergeCustomerId: own.id }), '您已无权修改该客户的资料')
    await lu(book.editCustomer, change)
    await lu(book.mergeUpdate, { ...change, mergeCustomerId: own.id })
    // The category was sent as the number 2 and comes back as text.
    const unchanged = { name: '新租户', customerCate: '2', orgSale: 4 }
    expect(await shen(book.companyDetail, { id })).toMatchObject({
      ...unchanged,
      remark: '周三看房',
      level: 3,
    })

    // The owner may change the head, even from a fleet to a person.
    await shen(book.editCustomer, { id, name: '钱卫东', customerCate: 3, phone: '13705711111' })
    expect(await shen(book.companyDetail, { id })).toMatchObject({ name: '钱卫东', customerCate: '3' })
  })

  test('that become a company stay one of its contacts', async () => {
    const contactInfos = [{ name: '沈国强', phone: '13705701313' }]
    const person = { name: '钱卫东', customerCate: 3, phone: '13705711111', contactInfos }
    const { id } = await shen(book.addCustomer, person)
    // Name, phone and category are all replaced, and the contacts sent don't include the former
    // person. The server must add him itself, with his old phone, or the number would be lost.
    await shen(book.editCustomer, company({ id, customerCate: 2, name: '卫东车队', phone: '', contactInfos }))
    const { contactInfos: contacts } = await shen(book.companyDetail, { id })
    expect(contacts?.map(one => one.name + one.phone)).toEqual(['沈国强13705701313', '钱卫东13705711111'])
  })

  test('that are merged look for all that either did', async () => {
    const price = { demandPrice: '28', demandPriceUnit: '2' }
    const first = company({ customerCate: 2, customerDemandZsyDTO: workshop })
    const { id } = await shen(book.addCustomer, first)
    const second = company({ customerCate: 2, name: '重复车队', customerDemandZsyDTO: price })
    const { id: mergeCustomerId } = await shen(book.addCustomer, second)
    // Only the first customer's demand is sent. The price and its unit must come from the stored
    // record that is merged in.
    await shen(book.mergeUpdate, { ...first, id, mergeCustomerId })
    expect((await shen(book.companyDetail, { id })).customerDemandZsyDTO).toEqual({ ...workshop, ...price })
  })

  test('that are merged keep a price with its own unit', () => {
    const price = { demandPrice: '28', demandPriceUnit: '2' }
    // The first demand wins and the second fills gaps. Price and unit count as one value: the
    // second brings unit '1' without a price, and must not turn 28 per month into 28 per day.
    expect(joinedDemand(price, { demandPriceUnit: '1', demandArea: '800' })).toEqual({
      ...price,
      demandArea: '800',
    })
  })

  test('are renamed by their owner, to a company of the directory that is no customer yet', async () => {
    const { id } = await shen(book.addCustomer, company())
    // The id is looked up in the company directory by name. A name that isn't there gets 'none',
    // which the server has to refuse.
    const to = (name: string, eid = companyNamed(name)?.eid ?? 'none') => ({
      id,
      eid,
      companyId: eid,
      address: '',
      oldCustomerName: '新租户',
      newCustomerName: name,
      invoiceName: name,
    })
    await refused(lu(editCompanyName, to('恒远物流有限公司')), '只有责任人可以修改客户名称')
    await refused(shen(editCompanyName, to('编造的公司')), '请在公司列表中选择公司名称')
    await refused(shen(editCompanyName, to('温州安途港务有限公司')), '已有同名客户，责任人是陆晓雯')
    await lu(book.addCustomer, company({ customerCate: 2, name: '恒远物流有限公司' })) // a fleet with the same name doesn't count
    await shen(editCompanyName, to('恒远物流有限公司'))
    expect((await shen(book.companyDetail, { id })).name).toBe('恒远物流有限公司')
  })

  test('have requests that say why, listed for those whom they concern', async () => {
    const { id } = await shen(book.addCustomer, company())
    // The customer's name is left empty on purpose, yet the request is found by that name below,
    // so the server fills it in from its own record.
    const application = { toAssignCustomers: [{ customerId: id, name: '' }], applyType: 'charge' as const }
    await refused(lu(book.submitCustomerApplyChargeAudit, application), '请输入申请原因')
    await lu(book.submitCustomerApplyChargeAudit, { ...application, applyReason: '我在跟进' })
    // The request waits with the manager, and the next call decides it in the applicant's favour,
    // which the status 5 below confirms.
    expect(await todosOf(fang, '新租户')).toHaveLength(1)
    decideApproval('新租户')

    const seenBy = async (ask: typeof shen) =>
      (await ask(qryAuditRecordNew, { ...page, month: month(), busiBillTypes: [2, 3, 4] })).list.find(one =>
        one.instanceTitle.includes('新租户'),
      )
    // The former owner, the applicant and the approver all see it, with type 3 for a request to
    // take charge. The director had no part in it and must find nothing.
    for (const ask of [shen, lu, fang])
      expect(await seenBy(ask)).toMatchObject({ status: 5, busiBillType: 3 })
    expect(await seenBy(yuan)).toBeUndefined()
    // By now the colleague owns the customer, but the request must still name the officer as the
    // old owner.
    const content = { oldName: officer.name, newName: colleague.name, applyReason: '我在跟进' }
    expect(JSON.parse((await seenBy(shen))!.json)).toMatchObject(content)
  })
})

describe.each([receptions, coldVisits])('$noun', kind => {
  const { fields, noun } = kind
  // Takes the newest record of a status. The cold visits have a single open demo record, which the
  // first test below ends and the last one needs open again.
  const firstWith = async (status: string) =>
    (await shen(kind.list, { ...page, [fields.status]: status })).list[0]
  const originOf = (one: Encounter) => ({ [fields.id]: one[fields.id] })

  test("is the user's own, and ends for good", async () => {
    const one = await firstWith('1')
    // The flag is smuggled in to show that the form can't set it. The detail read at the end of
    // the test must not have it.
    const end = { ...one, [fields.status]: '3', [fields.remark]: '约定看房', flag: 1 as const }
    // Asking for the officer by name doesn't open his records to a colleague: the list holds only
    // the caller's own.
    expect((await lu(kind.list, { ...page, creatorName: officer.name })).list).toEqual([])
    await refused(lu(kind.edit, end), `${noun}记录不存在`)
    // The refused edits must leave the record open, or the valid one after them would be turned
    // down as already ended.
    await refused(shen(kind.edit, { ...end, phone: '' }), '客户电话不能为空')
    await refused(shen(kind.edit, { ...end, [fields.remark]: ' ' }), `请输入${noun}总结`)
    await shen(kind.edit, end)
    // Sending the old, open version again can't reopen a record that has ended.
    await refused(shen(kind.edit, one), `该${noun}已结束或已取消，不能修改`)
    expect((await shen(kind.detail, originOf(one))).flag).toBeUndefined()
  })

  test('becomes a customer once, by a merge too', async () => {
    const origin = originOf(await firstWith('3'))
    const fleet = company({ customerCate: 2, ...origin })
    // Someone else's reception or cold visit can't be used up, and the refused attempt must not
    // mark it either.
    await refused(lu(book.addCustomer, fleet), `${noun}记录不存在`)
    const known = { ...workshop, demandPrice: '28', demandPriceUnit: '2' }
    const { id } = await shen(book.addCustomer, company({ customerCate: 2, customerDemandZsyDTO: known }))
    // Here the demand sent wins over the known one, and its empty use counts as not filled in. The
    // use '1' stays, the area becomes 800, and the price 30 came without a unit, so the old unit
    // '2' must go along with the old price 28.
    const customerDemandZsyDTO = { demandCurrentUse: '', demandArea: '800', demandPrice: '30' }
    await shen(book.mergeSave, { ...fleet, customerDemandZsyDTO, mergeCustomerId: id })
    const merged = { demandCurrentUse: '1', demandArea: '800', demandPrice: '30' }
    expect((await shen(book.companyDetail, { id })).customerDemandZsyDTO).toEqual(merged)
    await refused(shen(book.addCustomer, fleet), `该${noun}已转为客户，不能重复转换`)
    // The merge went into the existing customer and the refused add left nothing behind, so one
    // customer is found and not two or three.
    expect((await shen(book.getCustomerList, { ...page, nameOrPhone: '新租户' })).total).toBe(1)
  })

  test('that is cancelled needs no photo, and becomes a customer only as a cold visit', async () => {
    const one = await firstWith('1')
    await shen(kind.edit, { ...one, [fields.status]: '2', [fields.photo]: '' })
    // The same call is refused for a reception and goes through for a cold visit, for which the
    // helper answers 'taken' instead of a message.
    expect(await refusal(shen(book.addCustomer, company(originOf(one))))).toBe(
      kind === coldVisits ? 'taken' : '已取消的接待不能转为客户',
    )
  })
})

/**
 * A phone visit takes the least to plan: no goals are needed, only a customer, an address with its
 * time and a plan.
 */
const planVisit = (who: typeof lu, customerId: number) =>
  who(visits.newAddVisit, {
    visitType: 2,
    version: 3,
    customerId,
    address: { actTime: nowText(), address: '园区' },
    goalList: [],
    planResult: '回访',
  })

test("a visit works on a copy of its customer's demand, and hands it back at its end", async () => {
  const { id: customerId } = await lu(book.addCustomer, company({ customerDemandZsyDTO: workshop }))
  const id = await planVisit(lu, customerId)
  // A new visit starts with the customer's demand, which has no project yet. That is why the first
  // attempt to finish asks for one.
  expect((await lu(visits.newVisitDetail, { id })).customerDemandZsyDTO).toEqual(workshop)
  await refused(lu(visits.newVisitFinish, { id }), '请选择意向项目')

  const customerDemandZsyDTO = { ...demoDemand(1), demandArea: '2500' }
  await lu(visits.newVisitUpdate, { id, customerDemandZsyDTO })
  // The demand is now complete and the summary is the next thing missing. Until the visit ends,
  // the customer must keep the old demand, as the following line checks.
  await refused(lu(visits.newVisitFinish, { id }), '请填写今日拜访总结')
  expect(await lu(book.companyDetail, { id: customerId })).toMatchObject({ customerDemandZsyDTO: workshop })

  await lu(visits.newVisitUpdate, { id, visitedRemark: '改看办公楼' })
  // Finishing hands the demand to the customer, whose level is worked out again from it and rises
  // to 1.
  await lu(visits.newVisitFinish, { id })
  expect(await lu(book.companyDetail, { id: customerId })).toMatchObject({ customerDemandZsyDTO, level: 1 })
  expect((await lu(visits.getRefinementText, { customerId }))?.content).toMatch(/^summary：.*改看办公楼/)
  // The creator is empty, and the numbers are still those of the caller. The colleague has no
  // receptions, as all demo ones belong to the officer.
  expect((await lu(queryMonthlyStatistics, { yearMonth: month(), creator: '' })).data).toMatchObject({
    visitNum: 1,
    receptionNum: 0,
  })
})

test("a customer's past visits tell what was found on them, though a leasing visit notes no talk", async () => {
  const [{ id }] = (await shen(book.getCustomerList, { ...page, nameOrPhone: '杭州海川' })).list
  // Completed demo visits have an empty visitContent and keep their findings in visitedRemark. The
  // customer page reads visitContent, so the server must put the findings there.
  const [{ visitType, visitContent }] = (await shen(book.companyDetail, { id })).visitDetailsResps ?? []
  expect([visitType, visitContent]).toEqual([1, expect.stringContaining('层高')])
})

test("a visit changes of its customer's demand only what it has found out", async () => {
  const { id: customerId } = await lu(book.addCustomer, company({ customerDemandZsyDTO: demoDemand(1) }))
  // As an assistant the officer may visit a customer of the colleague, so that two people can
  // change the same demand at once.
  await lu(book.inviteAssistant, { id: customerId, accountId: officer.memberId, accountName: officer.name })
  const id = await planVisit(shen, customerId)
  // Both start from area 650 and price 75. The visit raises the area to 6500 while the customer's
  // page raises the price to 90, and neither may undo the other.
  const larger = { ...demoDemand(1), demandArea: '6500' }
  await shen(visits.newVisitUpdate, { id, customerDemandZsyDTO: larger, visitedRemark: '要扩租' })
  const dearer = { ...demoDemand(1), demandPrice: '90' }
  await lu(book.editCustomer, company({ id: customerId, customerDemandZsyDTO: dearer }))
  const both = { ...larger, demandPrice: '90' }
  // The manager, who only reads the visit, must see the same joined demand as the visitor.
  for (const ask of [shen, fang])
    expect((await ask(visits.newVisitDetail, { id })).customerDemandZsyDTO).toEqual(both)
  await shen(visits.newVisitFinish, { id })
  expect((await lu(book.companyDetail, { id: customerId })).customerDemandZsyDTO).toEqual(both)
})

test('a price that a visit has found keeps its unit, whatever the customer says meanwhile', async () => {
  const { id: customerId } = await lu(book.addCustomer, company({ customerDemandZsyDTO: demoDemand(1) }))
  const id = await planVisit(lu, customerId)
  // Only the price differs from the starting demand, 80 instead of 75, while the unit '2' is
  // unchanged. Joined field by field, the visit would take over the customer's new unit '1' and
  // show 80 per day.
  const monthly = { ...demoDemand(1), demandPrice: '80' }
  await lu(visits.newVisitUpdate, { id, customerDemandZsyDTO: monthly })
  const daily = { ...demoDemand(1), demandPrice: '2.5', demandPriceUnit: '1' }
  await lu(book.editCustomer, company({ id: customerId, customerDemandZsyDTO: daily }))
  expect((await lu(visits.newVisitDetail, { id })).customerDemandZsyDTO).toEqual(monthly)
})

test("what is corrected after a visit's end reaches the customer, unless he wants something else by now", async () => {
  const { id: customerId } = await lu(book.addCustomer, company())
  const id = await planVisit(lu, customerId)
  // Four demands that differ only in area, so that each comparison tells which save got through
  // last.
  const demands = ['650', '6500', '900', '9000'].map(demandArea => ({ ...demoDemand(1), demandArea }))
  const note = (customerDemandZsyDTO: PropertyDemand) =>
    lu(visits.newVisitUpdate, { id, customerDemandZsyDTO, visitedRemark: '看了办公楼' })
  const known = async () => (await lu(book.companyDetail, { id: customerId })).customerDemandZsyDTO
  await note(demands[0])
  await lu(visits.newVisitFinish, { id })
  // The customer still has the 650 that the visit gave him, so the correction to 6500 reaches him
  // although the visit is over.
  await note(demands[1])
  expect(await known()).toEqual(demands[1])
  // The 900 was entered after the visit and no longer stems from it. The later correction to 9000
  // must therefore stay with the visit and not overwrite it.
  await lu(book.editCustomer, company({ id: customerId, customerDemandZsyDTO: demands[2] }))
  await note(demands[3])
  expect(await known()).toEqual(demands[2])
})

test("a visit that leaves its customer's demand alone undoes no change of it", async () => {
  const { id: customerId } = await lu(book.addCustomer, company({ customerDemandZsyDTO: demoDemand(1) }))
  const id = await planVisit(lu, customerId)
  const { customerDemandZsyDTO } = await lu(visits.newVisitDetail, { id })
  // A page sends the whole demand back even if nobody touched it. The server must tell this from a
  // finding, or finishing would put the old area 650 back.
  await lu(visits.newVisitUpdate, { id, customerDemandZsyDTO, visitedRemark: '下周再谈' })

  const changed = { ...demoDemand(1), demandArea: '9000' }
  await lu(book.editCustomer, company({ id: customerId, customerDemandZsyDTO: changed }))
  await lu(visits.newVisitFinish, { id })
  // The change to 9000 must show in both places, since the visit has nothing of its own to say
  // about the demand.
  for (const record of [
    await lu(book.companyDetail, { id: customerId }),
    await lu(visits.newVisitDetail, { id }),
  ])
    expect(record.customerDemandZsyDTO).toEqual(changed)
})

test('the trip home needs a photo', async () => {
  // This customer has a demo visit under way, which saves planning one. It is finished first as
  // the last visit of the day, because the trip home follows on that.
  const [{ id }] = (await shen(visits.visitList, { ...page, nameOrPhone: '绍兴安途' })).data.list
  const report = { customerDemandZsyDTO: demoDemand(0), visitedRemark: '看了厂房', isLastVisit: 1 as const }
  await shen(visits.newVisitUpdate, { id, ...report })
  await shen(visits.newVisitFinish, { id })
  const trip = {
    visitId: id,
    returnTripAddress: { ...demoPlace(0), actTime: nowText(), fullAddress: '', longitude: '', latitude: '' },
  }
  // Only the photos differ between the two calls, so nothing else can cause the refusal.
  await refused(shen(visits.finishReturnTrip, { ...trip, returnTripAttachments: [] }), '请拍现场照片')
  await shen(visits.finishReturnTrip, { ...trip, returnTripAttachments: [{ url: 'home.png' }] })
})

test("every request stands in its approver's to-dos until it is decided", async () => {
  // Keeps just the leasing to-dos, and of each the kind and the page it opens. Queries are cut off
  // because they hold ids, and sorting makes the order of creation irrelevant.
  const pending = async (ask: typeof shen) =>
    (await todosOf(ask))
      .filter(one => one.bizTypeDesc.startsWith('招商'))
      .map(({ bizTypeDesc, appUrl }) => [bizTypeDesc, appUrl?.split('?')[0]])
      .sort()
  const { id: customerId } = await shen(book.addCustomer, company())
  const [{ id, customerName }] = (await shen(tenantTodoApi.visitPendingList, { ...page, status: 2 })).list
    .list
  // The to-do is answered with a finished visit to the same customer, so the visit is looked up by
  // the to-do's customer name.
  const [{ id: visitId }] = (await shen(visits.visitList, { ...page, status: 3, nameOrPhone: customerName }))
    .data.list
  await shen(tenantTodoApi.visitPendingSubmit, { id, visitId, summary: '已挽回' })
  await shen(tenantReplacementApi.getVisitAuditBukaList)
  // The manager assigns the customer himself, so this request goes one step up, to the director.
  await fang(book.submitCustomerAssignAudit, {
    toAssignCustomers: [{ customerId }],
    accountId: colleague.memberId,
  })

  // The request for rights is not made in this test: it is the demo request that still waits for
  // the manager.
  const managers = [
    ['招商客户权限申请', '/tenantMarketing/client/approvalRecord'],
    ['招商拜访待办', '/tenantMarketing/visitToDo/details'],
    ['招商拜访补卡', '/tenantMarketing/visit/replacementCardDetails/index'],
  ]
  expect(await pending(fang)).toEqual(managers)
  expect(await pending(yuan)).toEqual([['招商客户分配', '/tenantMarketing/client/customDetail']])
  // The decision concerns the new customer only, and it empties the director's list.
  decideApproval('新租户')
  expect(await pending(yuan)).toEqual([])
})

test('the visit that was missed last is the first to get a replacement card', async () => {
  // A fixed clock makes the missed visits the same on whatever day the tests run.
  setClock('2026-12-16 10:00')
  const days = (await shen(tenantReplacementApi.getVisitBukaList)).map(one => one.lastVisitTimeStr)
  // With a single day the comparison below would pass in any order, so there must be at least two.
  expect(new Set(days).size).toBeGreaterThan(1)
  expect(days).toEqual(days.toSorted().toReversed())
})
