import { expect, test } from 'vitest'
import type { CustomerSave } from '@/api/customerBook'
import { internationalBook } from '@/api/gcustomer/crm'
import { convertCustomer, salesBook } from '@/api/marketing/crm'
import { salesVisitApi } from '@/api/marketing/visits'
import { tenantBook } from '@/api/tenantMarketing/crm'
import { at, cast, orgs } from '@server/core/cast'
import { now, setClock, today } from '@server/core/clock'
import { members } from '@server/core/people'
import { internationalCast } from '@server/gcustomer/cast'
import { tenantCast } from '@server/tenantMarketing/cast'
import { decideApproval, person, phoneOf, refused, todosOf } from '@server/testing'
import { salesMarket } from '@server/marketing/salesCustomers'
import { restingPlace } from '@server/marketing/testing'
import { customerWith } from './customers'
import { isAskedAbout } from './rights'

/**
 * Both salespeople work in the region that `zhou` manages, so he reads their customers and decides
 * on their requests, but isn't responsible for what they add.
 */
const chen = person(cast.salesperson)
const zhou = person(cast.provinceManager)
const li = person(cast.secondSalesperson)
const page = { pageNum: 1, pageSize: 20 }

/**
 * A fleet is a company of category 2 whose only number is that of its contact. Many fleets share
 * the default number, so tests about equal contacts pass numbers of their own.
 */
const fleet = (name: string, phone = '13705709999'): CustomerSave => ({
  customerCate: 2,
  name,
  contactInfos: [{ name: '钱卫东', phone }],
})

test('shows the own customers, and the pool of the region with masked phones', async () => {
  const own = await chen(salesBook.getCustomerList, page)
  // A full page together with a larger total shows that the list is cut into pages.
  expect(own.list).toHaveLength(20)
  expect(own.total).toBeGreaterThan(20)
  expect(own.list.every(one => one.chargePerson === '陈立')).toBe(true)

  // The large page lets the checks below look far beyond the first 20 rows.
  const pool = await chen(salesBook.getCustomerPoolList, { ...page, pageSize: 500 })
  expect(new Set(pool.list.map(one => one.provinceAreaName))).toEqual(new Set(['浙江省区']))
  expect(new Set(pool.list.map(one => one.customerStatus))).toEqual(new Set([1, 2, 3]))
  // Eleven digits in a row would be a mobile number that wasn't masked. A row without a phone
  // counts as an empty text.
  expect(pool.list.filter(one => /\d{11}/.test(one.phone ?? ''))).toEqual([])

  const people = await chen(salesBook.getCustomerList, { ...page, customerCates: '3,4' })
  expect(new Set(people.list.map(one => String(one.customerCate)))).toEqual(new Set(['3', '4']))
})

test('lets the responsible person change a customer, and others only add to it', async () => {
  const { id } = await chen(salesBook.addCustomer, fleet('权限测试车队'))
  const [contact] = (await chen(salesBook.companyDetail, { id })).contactInfos!
  // `zhou` may read the customer but isn't responsible, so he gets the contact's number masked.
  expect(await zhou(salesBook.companyDetail, { id })).toMatchObject({
    canModify: false,
    contactInfos: [{ phone: '137****9999', canModify: false }],
  })

  // This is what the page of a colleague sends back: the contact with its masked number as it was
  // shown, and a new contact below.
  const save = {
    ...fleet('权限测试车队'),
    id,
    contactInfos: [
      { ...contact, phone: '137****9999' },
      { name: '沈国强', phone: '13705708888' },
    ],
  }
  // Each entry changes one thing that belongs to the responsible person, on top of a save that is
  // otherwise allowed. The empty list stands for removing a contact.
  for (const more of [
    { name: '改名' },
    { remark: '老客户' },
    { labels: [{ labelId: 1, labelName: '大客户' }] },
    { contactInfos: [{ ...contact, position: '调度' }] },
    { contactInfos: [] },
  ])
    await refused(zhou(salesBook.editCustomer, { ...save, ...more }), '您已无权修改该客户的资料')
  salesMarket.customers.update(Number(id), { phone: '13705707777' }) // the company's own number, which only earlier pages know
  // The empty phone differs from the stored one, but `zhou` never saw that number, so the save
  // mustn't be refused as a change.
  await zhou(salesBook.editCustomer, { ...save, phone: '' })
  const after = await chen(salesBook.companyDetail, { id })
  // The masked number that was sent back hasn't replaced the real one, and the added contact is
  // there for the responsible person in full.
  expect(after).toMatchObject({
    name: '权限测试车队',
    contactInfos: [{ phone: '13705709999' }, { phone: '13705708888' }],
  })
})

test('finds a customer by his name, whichever brackets the keyboard has', async () => {
  const { id } = await chen(salesBook.addCustomer, fleet('测试车队（岚川）'))
  // The stored name has full-width brackets and the search has half-width ones. It also leaves out
  // the start of the name, so a part is enough.
  const { list } = await chen(salesBook.getCustomerList, { ...page, nameOrPhone: '车队(岚川)' })
  expect(list).toMatchObject([{ id }])
})

test('gives a customer to whoever asked for it, once the manager agrees', async () => {
  const { id } = await zhou(salesBook.addCustomer, fleet('申请测试车队'))
  const request = { toAssignCustomers: [{ customerId: id, name: '' }], applyType: 'charge' as const }
  await chen(salesBook.submitCustomerApplyChargeAudit, request)
  // While the first request waits, the same one can't be made again.
  await refused(chen(salesBook.submitCustomerApplyChargeAudit, request), 400)
  // Asking alone gives no rights. They come with the decision below.
  expect((await chen(salesBook.companyDetail, { id })).canModify).toBe(false)

  decideApproval('申请测试车队')
  expect(await chen(salesBook.companyDetail, { id })).toMatchObject({ canModify: true, chargePerson: '陈立' })
  // The first seven characters of the day are the month, such as 2027-03.
  const data = await chen(salesBook.qryAuditRecord, { month: today().slice(0, 7) })
  expect(data![0]).toMatchObject({ busiType: 102, auditStatus: -2, busiData: { accountName: '陈立' } })
})

test('a request for several customers names them all to whoever decides', async () => {
  const added = []
  // The length of the list goes into the phone number, 0 for the first fleet and 1 for the second,
  // so the two have no contact in common.
  for (const name of ['甲一测试车队', '乙二测试车队'])
    added.push(await li(salesBook.addCustomer, fleet(name, `1370570${added.length}123`)))
  // The names are sent empty, so those in the title below must come from the stored customers.
  const toAssignCustomers = added.map(({ id }) => ({ customerId: id, name: '' }))
  await chen(salesBook.submitCustomerApplyChargeAudit, { toAssignCustomers, applyType: 'charge' })
  // Searching by the second name finds a single to-do that also names the first, so both customers
  // share one request.
  const list = await todosOf(zhou, '乙二')
  expect(list.map(({ title }) => title)).toEqual([
    `申请成为责任人：甲一测试车队、乙二测试车队（${chen.member.name}）`,
  ])
})

/**
 * The number of 0 is the fault in the first case below.
 */
const truck = { predictBuyCarId: 1, predictBuyCarName: '牵引车', buyNum: 0 }

test.each<[Partial<CustomerSave>, string]>([
  [
    { intention: { demandFlag: 1, predictBuyTime: '2027-03', intentionTruckRef: [truck] } },
    '意向购车数量应大于0',
  ],
  [
    { transport: { haveStation: 1, meetRequire: 1, haveStationPlan: 0, chargingGunCount: -1 } },
    '充电枪数量不能小于0',
  ],
])('takes %j neither from a new customer, nor in an edit or a conversion', async (fault, message) => {
  // An edit and a conversion need a customer that exists, so one without the fault is added first.
  const { id } = await chen(salesBook.addCustomer, fleet('数量测试车队'))
  // Category 3 differs from the stored 2, which makes the save a real conversion for
  // `convertCustomer`. All three operations get the same input and must give the same message.
  const save = { ...fleet('数量测试车队'), ...fault, id, customerCate: 3 }
  for (const operation of [salesBook.addCustomer, salesBook.editCustomer, convertCustomer])
    await refused(chen(operation, save), message)
})

test('lets only its managers allocate, and only the responsible person hand on or invite others', async () => {
  const { id } = await chen(salesBook.addCustomer, fleet('分配测试车队'))
  const allocation = { toAssignCustomers: [{ customerId: id }], accountId: zhou.member.id }
  // Being responsible for a customer isn't enough to allocate it. That is up to a manager.
  await refused(chen(salesBook.submitCustomerAssignAudit, allocation), 403)
  await refused(zhou(salesBook.submitCustomerAssignAudit, { ...allocation, accountId: null }), 400)
  // Here the manager and the customer fit, and only the receiver works in another region.
  await refused(
    zhou(salesBook.submitCustomerAssignAudit, { ...allocation, accountId: cast.northSalesperson.memberId }),
    '只能分配给本区域的客户经理',
  )
  // The other way round: manager and receiver belong together, but the customer lies outside their
  // region.
  await refused(
    person(cast.jiangsuManager)(salesBook.submitCustomerAssignAudit, {
      ...allocation,
      accountId: cast.jiangsuSalesperson.memberId,
    }),
    '分配测试车队不在您的区域，不能分配',
  )

  const invite = { id, accountId: zhou.member.id, accountName: '周宁' }
  const transfer = { ...invite, customerName: '', transferReason: '' }
  // Being the manager doesn't give the right to hand a customer on in the name of the responsible
  // person.
  await refused(zhou(salesBook.customerTransfer, transfer), 403)
  await refused(li(salesBook.inviteAssistant, invite), 403)
  // An assistant may change the customer, which the next line shows for `zhou`, who could only
  // read it before.
  await chen(salesBook.inviteAssistant, invite)
  expect((await zhou(salesBook.companyDetail, { id })).canModify).toBe(true)

  await zhou(salesBook.submitCustomerAssignAudit, allocation)
  decideApproval('分配测试车队')
  // Once `zhou` is responsible himself, he no longer stands among the assistants.
  expect(await zhou(salesBook.companyDetail, { id })).toMatchObject({
    accountId: zhou.member.id,
    assistantAccountResps: [],
  })
})

const toLi = { accountId: cast.secondSalesperson.memberId, accountName: '李娜' }
/**
 * The manager's way of giving a customer to `li`. `handOver` is the way of the responsible person,
 * and both wait for an approval.
 */
const allocate = (id: number) =>
  zhou(salesBook.submitCustomerAssignAudit, { toAssignCustomers: [{ customerId: id }], ...toLi })
const handOver = (id: number) =>
  chen(salesBook.customerTransfer, { id, ...toLi, customerName: '', transferReason: '调区' })
// Each row names who should be told, whose phone is watched, how the customer changes hands and
// the exact text.
test.each([
  ['whoever is allocated a customer', li, allocate, '周宁将易主车队分配给您'],
  ['whoever loses one by an allocation', chen, allocate, '易主车队的责任人已变更为李娜'],
  ['whoever a colleague hands one over to', li, handOver, '陈立将易主车队转让给您：调区'],
])('%s hears so once that is approved', async (_, who, giveAway, told) => {
  // The phone is set up before anything happens, so the list gathers every message from here on.
  const pushes = await phoneOf(who)
  const { id } = await chen(salesBook.addCustomer, fleet('易主车队'))
  await giveAway(id)
  // Nobody is told while the request may still be rejected.
  expect(pushes).not.toContain(told)
  decideApproval('易主车队')
  // Messages arrive some time after the decision, so the list is read again and again until the
  // text turns up.
  await expect.poll(() => pushes).toContain(told)
})

test('whoever is invited to assist with a customer, or assists no more, hears so once', async () => {
  const pushes = await phoneOf(li)
  const { id } = await chen(salesBook.addCustomer, fleet('协作车队'))
  const { id: accountId, name: accountName } = li.member
  // The second invitation changes nothing, and so must not send a second message. The same goes
  // for the second removal below.
  for (const _ of [1, 2]) await chen(salesBook.inviteAssistant, { id, accountId, accountName })
  await zhou(salesBook.inviteAssistant, { id, accountId: zhou.member.id, accountName: '周宁' })
  // `zhou` has just joined the customer himself, and still can't remove another assistant.
  await refused(zhou(salesBook.removeAssistant, { id, accountId }), '只有责任人可以移除协作人员')
  for (const _ of [1, 2]) await chen(salesBook.removeAssistant, { id, accountId })
  // Comparing the whole list, not just looking for a text, is what proves that each message came
  // once.
  await expect
    .poll(() => pushes.filter(one => one.includes('协作')))
    .toEqual(['陈立邀请您协作客户协作车队', '陈立结束了您对客户协作车队的协作'])
})

test('takes a company once in each category, whoever is first, and lets people share a name', async () => {
  // Both saves are started before either is awaited, so they compete for the name. `allSettled`
  // keeps the refusal as a result instead of throwing it.
  const saves = await Promise.allSettled(
    [chen, zhou].map(one => one(salesBook.addCustomer, fleet('抢先录入车队（北线）'))),
  )
  expect(saves.map(one => one.status)).toEqual(['fulfilled', 'rejected'])
  const taken = '已有同名客户，责任人是陈立'
  // Outer blanks, inner blanks and the width of brackets don't make a different name.
  for (const name of [' 抢先录入车队（北线） ', '抢先录入车队(北线)', '抢先录入 车队（北线）'])
    await refused(zhou(salesBook.addCustomer, fleet(name)), taken)
  // The name is taken in category 2 only, so the same company can be added in category 4.
  const { id } = await zhou(salesBook.addCustomer, { ...fleet('抢先录入车队（北线）'), customerCate: 4 })
  // A customer that is saved again under its own name doesn't clash with itself.
  await zhou(salesBook.editCustomer, { id, customerCate: 4, name: '抢先录入车队（北线）', remark: '老客户' })

  // In category 3 neither name nor phone has to be unique: this driver is added three times, twice
  // by the same person.
  const driver = { customerCate: 3, name: '张伟', phone: '13705708888' }
  for (const one of [chen, zhou]) await one(salesBook.addCustomer, driver)
  const { id: driverId } = await zhou(salesBook.addCustomer, driver)
  // The person's own name was no obstacle, but as a fleet he would take a name that is in use.
  await refused(zhou(convertCustomer, { ...fleet('抢先录入车队（北线）'), id: driverId }), taken)
})

test('merges a fleet with one that has the same contact, once a save asks for it', async () => {
  const { id: first } = await chen(salesBook.addCustomer, {
    ...fleet('合并一号车队', '13705701111'),
    remark: '老客户',
  })
  const own = (await chen(salesBook.companyDetail, { id: first })).contactInfos!
  // These contacts come from the customer itself, so it isn't offered as its own duplicate.
  expect((await chen(salesBook.canMergeCustomer, own)).data).toEqual([])
  // `zhou` isn't told of the fleet, since it isn't his to merge.
  expect((await zhou(salesBook.canMergeCustomer, [{ name: '', phone: '13705701111' }])).data).toEqual([])
  const found = await chen(salesBook.canMergeCustomer, [{ name: '', phone: '13705701111' }])
  expect(found.data).toMatchObject([{ id: first, name: '合并一号车队' }])

  const second = { ...fleet('合并二号车队', '13705702222'), remark: '' }
  const { id: apart } = await chen(salesBook.addCustomer, second)
  // Without a customer to merge with, a save adds a separate one.
  expect(apart).not.toBe(first)

  const third = { ...second, name: '合并三号车队', mergeCustomerId: first }
  // With `mergeCustomerId` even an added customer gets no id of its own: the answer is the id of
  // the fleet it went into.
  expect(await chen(salesBook.addCustomer, third)).toEqual({ id: first })
  const merged = await chen(salesBook.companyDetail, { id: first })
  // The new name wins, but the empty remark that was sent doesn't wipe out the stored one. The
  // contacts of both are kept.
  expect(merged).toMatchObject({ name: third.name, remark: '老客户' })
  expect(merged.contactInfos!.map(one => one.phone)).toEqual(['13705701111', '13705702222'])

  const { id: driver } = await chen(salesBook.addCustomer, {
    customerCate: 3,
    name: '沈国强',
    phone: '13705703333',
  })
  await refused(
    chen(salesBook.editCustomer, { ...merged, mergeCustomerId: driver }),
    '客户类型不同，不能合并',
  )
  // An edit merges the other way round from an addition: the edited customer stays, and the one
  // named in `mergeCustomerId` goes into it.
  await chen(salesBook.editCustomer, { ...merged, mergeCustomerId: apart })
  await refused(
    chen(salesBook.editCustomer, { ...merged, mergeCustomerId: apart }),
    '所选客户已合并，请重新打开后修改',
  )
  // The old id still opens the customer that is left, so links to the merged one keep working.
  expect(await chen(salesBook.companyDetail, { id: apart })).toMatchObject({ id: first })
  // Saving under the old id is refused, because a page opened before the merge would write
  // outdated values over the survivor.
  await refused(
    chen(salesBook.editCustomer, { ...second, id: apart }),
    '该客户已合并到合并三号车队，请重新打开后修改',
  )
})

test('changes the category by an approval alone; what has nothing to do with it is saved at once', async () => {
  const { id } = await chen(salesBook.addCustomer, fleet('转换测试车队'))
  // Within this test `person` is the form of a conversion and hides the imported helper of that
  // name.
  const person = { ...fleet('沈国强'), id, customerCate: 3, phone: '13705703333' }
  // An ordinary edit that sends another category goes through, but leaves the category as it was.
  await chen(salesBook.editCustomer, { ...fleet('转换测试车队'), id, customerCate: 3 })
  const before = await chen(salesBook.companyDetail, { id })
  expect(before.customerCate).toBe('2')

  const contact = { ...before.contactInfos![0], phone: '13705705555' }
  // Besides the category, this conversion brings a new number for the contact and a remark, which
  // need no approval.
  await chen(convertCustomer, { ...person, contactInfos: [contact], remark: '周末可拜访' })
  await refused(chen(convertCustomer, person), '该客户已有申请在审批中')
  decideApproval('转换测试车队', 'reject')
  // The rejection takes back the name and the category only. The remark and the contact's number
  // were saved on submission and stay.
  expect(await chen(salesBook.companyDetail, { id })).toMatchObject({
    customerCate: '2',
    name: '转换测试车队',
    customerTypeConvertFlowId: '',
    remark: '周末可拜访',
    contactInfos: [{ phone: '13705705555' }],
  })

  // The contacts are read again, so that the next saves start from the stored numbers.
  const { contactInfos } = await chen(salesBook.companyDetail, { id })
  await chen(convertCustomer, { ...person, contactInfos, remark: '' })
  // This edit is made while the conversion waits, and touches values that the conversion sent,
  // too.
  await chen(salesBook.editCustomer, {
    ...fleet('转换测试车队'),
    id,
    remark: '审批期间填写',
    contactInfos: [{ ...contactInfos![0], phone: '13705704444' }],
  })
  decideApproval('转换测试车队')
  // The approval brings the category, name and phone that were asked for. It must not put back the
  // remark and contact from the time of asking, since both were changed later.
  expect(await chen(salesBook.companyDetail, { id })).toMatchObject({
    customerCate: '3',
    name: '沈国强',
    phone: '13705703333',
    remark: '审批期间填写',
    contactInfos: [{ phone: '13705704444' }],
  })
})

test('a person who becomes a fleet stays one of its contacts', async () => {
  const contactInfos = [{ name: '钱卫东', phone: '13705701212' }]
  const save = { customerCate: 3, name: '沈国强', phone: '13705701313', contactInfos }
  const { id } = await chen(salesBook.addCustomer, save)
  // The form of the fleet no longer holds the person's own number, so it can only come from the
  // customer as stored.
  await chen(convertCustomer, { ...save, id, customerCate: 2, name: '国强车队', phone: '' })
  // The title of the request still has the person's name, since the customer is renamed only by
  // this decision.
  decideApproval('转为车队客户：沈国强')
  const { name, contactInfos: contacts } = await chen(salesBook.companyDetail, { id })
  // The former person comes last, behind the contact who was there already.
  expect([name, ...contacts!.map(one => one.name + one.phone)]).toEqual([
    '国强车队',
    '钱卫东13705701212',
    '沈国强13705701313',
  ])
})

test('tells whose customer a company is, and lets others visit a scene customer', async () => {
  const name = '查询测试港务（集团）'
  const { id } = await chen(salesBook.addCustomer, { customerCate: 1, name })
  const asked = { name, customerCate: '1' }
  // Not being charged means that the customer exists but belongs to somebody else than the caller.
  expect((await zhou(salesBook.existCustomerName, asked)).data).toMatchObject({
    exsit: true,
    id,
    charged: false,
  })
  // Half-width brackets and a blank at the end still find the company, and the answer has the name
  // as it is stored.
  const alike = { ...asked, name: '查询测试港务(集团) ' }
  expect((await zhou(salesBook.existCustomerName, alike)).data).toMatchObject({ id, name })
  // The search keeps to one category, so the same name in another one counts as free.
  expect((await zhou(salesBook.existCustomerName, { ...asked, customerCate: '2' })).data).toEqual({
    exsit: false,
  })

  const typeFor = async (who: typeof chen) =>
    (await who(salesVisitApi.checkCustomerResponsibility, { customerCate: 1, customerName: name })).type
  // The type is 1 for the responsible person and 0 for a colleague.
  expect([await typeFor(chen), await typeFor(zhou)]).toEqual([1, 0])

  const yang = person(cast.jiangsuSalesperson)
  await refused(yang(salesBook.companyDetail, { id }), 403)
  // Authority is asked for by name, since the customer can't be opened before it. It allows
  // reading, not changing, as the next line shows.
  await yang(salesBook.getAuthority, { name })
  expect((await yang(salesBook.companyDetail, { id })).canModify).toBe(false)
})

test('keeps resident locations with their approvals', async () => {
  const { id: customerId } = await chen(salesBook.addCustomer, fleet('常驻地测试车队'))
  const place = restingPlace(customerId)
  // Reads the places again on each call, so every step below can be checked by the status alone: 2
  // while waiting, 3 when rejected, 5 when approved.
  const states = async () =>
    (await chen(salesBook.qryAddressByCustomerid, { customerId })).data.map(one => one.auditStatus)
  // A remark of blanks counts as none.
  await refused(chen(salesBook.submitAddressAudit, { ...place, remark: ' ' }), '请输入常驻地说明')
  await chen(salesBook.submitAddressAudit, place)
  await refused(chen(salesBook.submitAddressAudit, place), '该常驻地已提交过')
  expect(await states()).toEqual([2])
  const [{ id }] = (await chen(salesBook.qryAddressByCustomerid, { customerId })).data
  // A place can't be deleted from under the person who is deciding on it.
  await refused(chen(salesBook.deleteAddress, { id: id! }), '该常驻地正在审批中')
  const toCorrect = async (who: typeof chen) => {
    return (await todosOf(who, '常驻地测试车队')).map(one => one.title)
  }
  decideApproval('常驻地测试车队', 'reject', { comment: '照片不清晰' })
  expect(await states()).toEqual([3])
  // The comment of the decision becomes part of the to-do, so the reason can be read without
  // opening the place.
  expect(await toCorrect(chen)).toEqual(['客户常驻地：常驻地测试车队 被驳回，请修改后重新提交：照片不清晰'])
  // The to-do follows the customer: once another person is responsible, it leaves `chen`, although
  // he submitted the place.
  salesMarket.customers.update(customerId, { accountId: zhou.member.id })
  expect([await toCorrect(chen), (await toCorrect(zhou)).length]).toEqual([[], 1])
  // As an assistant, `chen` may change the customer again, so the to-do returns to him and leaves
  // the responsible person.
  salesMarket.customers.update(customerId, { assistantIds: [chen.member.id] })
  expect([(await toCorrect(chen)).length, await toCorrect(zhou)]).toEqual([1, []])
  salesMarket.customers.update(customerId, { accountId: chen.member.id })
  // With its id, the place corrects the rejected one instead of counting as submitted twice, and
  // its to-do goes away.
  await chen(salesBook.submitAddressAudit, { ...place, id })
  expect(await toCorrect(chen)).toEqual([])
  decideApproval('常驻地测试车队')
  expect(await states()).toEqual([5])
  const approved = (await chen(salesBook.qryAddressByCustomerid, { customerId })).data
  // Changes a place that is already approved, so there is an earlier version to fall back on.
  await chen(salesBook.submitAddressAudit, { ...place, id, address: '误填路9号', remark: '新停车场' })
  decideApproval('常驻地测试车队', 'reject')
  // The rejected change leaves the approved place exactly as it was, and asks nobody for a
  // correction.
  expect((await chen(salesBook.qryAddressByCustomerid, { customerId })).data).toEqual(approved)
  expect(await toCorrect(chen)).toEqual([])
  await chen(salesBook.deleteAddress, { id: id! })
  expect(await states()).toEqual([])
})

test('whoever decides about a place of a customer still reads him once he is merged into another', async () => {
  const add = async (name: string) => (await chen(salesBook.addCustomer, fleet(name))).id
  const [customerId, intoId] = [await add('常驻地并入车队'), await add('常驻地留下车队')]
  await chen(salesBook.submitAddressAudit, restingPlace(customerId))
  const into = await chen(salesBook.companyDetail, { id: intoId })
  // The customer goes into another one while its place still waits for a decision.
  await chen(salesBook.editCustomer, { ...into, mergeCustomerId: customerId })
  const decider = members.get(cast.provinceManager.memberId)!
  // The question is put with the id from before the merge, which is the one that the waiting
  // request was made with.
  expect(isAskedAbout(salesMarket, customerWith(salesMarket, customerId), decider)).toBe(true)
})

test('a customer is merged with his refused place, which waits on', async () => {
  const add = async (name: string) => (await chen(salesBook.addCustomer, fleet(name))).id
  const [customerId, intoId] = [await add('被驳常驻地车队'), await add('合并留下车队')]
  await chen(salesBook.submitAddressAudit, restingPlace(customerId))
  // The place is rejected before the merge, so its correction is still open when the customer goes
  // into another.
  decideApproval('被驳常驻地车队', 'reject')
  const into = await chen(salesBook.companyDetail, { id: intoId })
  await chen(salesBook.editCustomer, { ...into, mergeCustomerId: customerId })
  // The to-do outlives the merge and is still found under the name of the customer that is gone.
  expect(await todosOf(chen, '被驳常驻地车队')).toHaveLength(1)
})

test('links only own fleets to a scene customer, which says what kind they are', async () => {
  const { id: own } = await chen(salesBook.addCustomer, fleet('下属一号车队'))
  const { id: foreign } = await zhou(salesBook.addCustomer, fleet('下属二号车队'))
  // The first link leads to a fleet of `chen`, the second to one of `zhou`.
  const [ownLink, foreignLink] = [own, foreign].map(customerId => ({ customerId, carTeamNature: 3 }))
  const scene = { customerCate: 1, name: '下属测试矿业' }
  // One foreign fleet is enough to refuse the whole save, and the message names it.
  await refused(
    chen(salesBook.addCustomer, { ...scene, carTeamReqs: [ownLink, foreignLink] }),
    '您无权修改车队下属二号车队',
  )
  const { id } = await chen(salesBook.addCustomer, { ...scene, carTeamReqs: [ownLink] })
  const linked = async () => (await chen(salesBook.companyDetail, { id })).carTeams
  expect(await linked()).toMatchObject([{ id: own, carTeamNature: 3, carTeamNatureName: '外协车队' }])

  // The fleet names the scene customer it is already linked to, but with another nature.
  await chen(salesBook.editCustomer, {
    ...fleet('下属一号车队'),
    id: own,
    sceneCustomerId: id,
    carTeamNature: 2,
  })
  // The nature that the scene customer gave stays at 3, so the fleet's own save can't rewrite it.
  expect(await linked()).toMatchObject([{ carTeamNature: 3 }])
  // An empty list removes the links.
  await chen(salesBook.editCustomer, { ...scene, id, carTeamReqs: [] })
  expect(await linked()).toEqual([])

  const { id: survivor } = await chen(salesBook.addCustomer, fleet('下属三号车队'))
  await chen(salesBook.editCustomer, { ...fleet('下属三号车队'), id: survivor, mergeCustomerId: own })
  // The page still holds the id of the fleet that was merged. The link must end up at the
  // survivor, not be lost or refused.
  await chen(salesBook.editCustomer, { ...scene, id, carTeamReqs: [ownLink] }) // chosen before the merge
  expect(await linked()).toMatchObject([{ id: survivor, carTeamNature: 3 }])
})

test('keeps one open requirement, and solved pain points as they are', async () => {
  const intention = {
    demandFlag: 1 as const,
    predictBuyTime: '2027-03',
    intentionTruckRef: [{ predictBuyCarId: 'KT6-423', predictBuyCarName: 'KT6', buyNum: 2 }],
  }
  const painPoint = { category: 1, blockDesc: '油价高', resolveCase: '换电', hasResolved: 1 as const }
  const form = fleet('需求测试车队')
  const { id } = await chen(salesBook.addCustomer, { ...form, intention, customerBlockReqs: [painPoint] })
  const loaded = () => chen(salesBook.companyDetail, { id })
  // The entry is read back, so that the edit below sends it with the id under which it is stored.
  const [solved] = (await loaded()).customerBlockList

  // The requirement is sent without an id, as a form would that doesn't know of the open one. It
  // must change that one, not add another.
  await chen(salesBook.editCustomer, {
    ...form,
    id,
    intention: { ...intention, predictBuyTime: '2027-05' },
    customerBlockReqs: [{ ...solved, blockDesc: '改写' }],
  })
  const { intentionResps, customerBlockList } = await loaded()
  expect(intentionResps).toMatchObject([{ predictBuyTime: '2027-05', demandFlag: 1 }])
  // The rewritten text is ignored, because the pain point was already solved.
  expect(customerBlockList).toMatchObject([{ blockDesc: '油价高' }])

  // Closing needs the id of the requirement, so that it meets the one that is open.
  const closed = { ...intention, id: intentionResps[0].id, demandFlag: 0 as const, demandCloseReason: '丢单' }
  await chen(salesBook.editCustomer, { ...form, id, intention: closed })
  await chen(salesBook.editCustomer, { ...form, id, intention })
  // With none open, the same input now adds a requirement. The open one comes first, and the
  // closed one stays as history.
  expect((await loaded()).intentionResps.map(one => one.demandFlag)).toEqual([1, 0])
})

test.each([
  ['abroad', internationalBook, internationalCast.director],
  ['of premises', tenantBook, tenantCast.director],
])('customers %s stay apart from those of the sales company', async (_, book, director) => {
  // Both callers are the same director, once in his own organisation and once placed in the
  // factory's, so only the organisation makes the difference.
  const [there, inSales] = [person(director), person(at(director, orgs.factory))]
  const grades = { industriesClass: '1', cusProperty: '17', orgSale: 4 }
  const { id } = await there(book.addCustomer, { customerCate: 2, name: '两边的客户', ...grades })
  expect((await there(book.getCustomerList, page)).list).toMatchObject([{ id }])
  expect((await inSales(salesBook.getCustomerList, page)).list).toEqual([])
  // The customer is unknown to the sales book, hence 404. The next line is refused with 403,
  // because the other book as a whole is closed to this caller.
  await refused(inSales(salesBook.companyDetail, { id }), 404)
  await refused(inSales(book.getCustomerList, page), 403)
})

test('tells only those who sell about customers, and grants nobody else a visit', async () => {
  // A customer that exists is used, so a refusal can't come from a name that wasn't found.
  const [{ name, customerCate }] = (await chen(salesBook.getCustomerList, { pageNum: 1, pageSize: 1 })).list
  const stranger = person(cast.serviceAdvisor)
  await refused(stranger(salesBook.existCustomerName, { name, customerCate }), 403)
  // These are functions, so each request starts only in its turn. Requests started together could
  // fail before anything waits for them.
  for (const asked of [
    () => stranger(salesMarket.api.existCustomerPhone, { name, phone: '13705700000' }),
    () => stranger(salesVisitApi.checkCustomerResponsibility, { customerName: name, customerCate }),
    () => stranger(salesBook.queryClassifyCustomer, { customerName: name }),
    () => stranger(salesBook.customerSalesman, { name: '' }),
  ])
    await refused(asked(), 403)
  // Headquarters is refused like the stranger: authority for a visit is for those who sell.
  for (const other of [stranger, person(cast.headquarters)])
    await refused(other(salesBook.getAuthority, { name, customerCate }), 403)
})

test('lets no assistant merge a colleague’s fleet away', async () => {
  const { id: theirs } = await zhou(salesBook.addCustomer, fleet('同事的车队', '13705706666'))
  const { id } = await chen(salesBook.addCustomer, fleet('自己的车队'))
  // As an assistant `chen` may change this fleet, which makes it the closest case to owning it.
  await chen(salesBook.inviteAssistant, { id: theirs, accountId: chen.member.id, accountName: '陈立' })
  // The fleet isn't offered for merging, and the loop below shows that naming its id directly
  // doesn't help either.
  expect((await chen(salesBook.canMergeCustomer, [{ name: '', phone: '13705706666' }])).data).toEqual([])
  for (const merge of [salesBook.editCustomer, salesBook.addCustomer])
    await refused(
      chen(merge, { ...fleet('自己的车队'), id, mergeCustomerId: theirs }),
      '只有责任人可以合并客户',
    )
})

test('new entries that are saved twice stand there once, as they were saved last', async () => {
  const form = fleet('重发测试车队')
  const { id } = await chen(salesBook.addCustomer, form)
  // The known contact has an id, while the entries added below have none, so a second save must
  // recognise them by what they say.
  const { contactInfos: known = [] } = await chen(salesBook.companyDetail, { id })
  for (const note of ['甲', '乙'])
    await chen(salesBook.editCustomer, {
      ...form,
      id,
      contactInfos: [...known, { name: '新联系人', phone: '13705708888', remark: note }],
      customerCars: (note === '甲' ? [1, 5] : [2, 6]).map(num => ({
        carCate: 1,
        carCateName: '牵引车',
        carBrand: '甲牌',
        num,
      })),
      customerBlockReqs: [{ category: 1, blockDesc: '油价高', resolveCase: note }],
    })
  const { contactInfos, customerCars, customerBlockList } = await chen(salesBook.companyDetail, { id })
  // The lists are compared with their lengths, so a doubled entry would fail. The two cars are
  // alike except for their number and are matched by position: 2 takes the place of 1, and 6 that
  // of 5.
  expect([contactInfos, customerCars, customerBlockList]).toMatchObject([
    [{ id: known[0].id }, { remark: '乙' }],
    [{ num: 2 }, { num: 6 }],
    [{ resolveCase: '乙' }],
  ])
})

test('a save removes the contacts that it lacks, but never a locked one', async () => {
  // `map` passes the position as `nth`, so the three contacts get numbers that differ in the last
  // digit.
  const contact = (name: string, nth: number) => ({ name, phone: `1370570777${nth}` })
  const form = { ...fleet('锁定测试车队'), contactInfos: ['留下', '删除', '锁定'].map(contact) }
  const { id } = await chen(salesBook.addCustomer, form)
  const [stays, goes, locked] = salesMarket.customers.get(id)!.contactInfos!
  // The lock is set in the store, since the save above was made by somebody who may change all of
  // them.
  salesMarket.customers.update(id, { contactInfos: [stays, goes, { ...locked, canModify: false }] })
  // The first list leaves out one contact and renames the locked one, the second leaves out the
  // locked one as well. Both must end with the same two contacts.
  for (const contactInfos of [[stays, { ...locked, name: '改名' }], [stays]]) {
    await chen(salesBook.editCustomer, { ...form, id, contactInfos })
    expect((await chen(salesBook.companyDetail, { id })).contactInfos).toMatchObject([
      { name: '留下', canModify: true },
      { name: '锁定', canModify: false },
    ])
  }
})

test('a customer is found by the name and any number of any of his people', async () => {
  const found = async (nameOrPhone: string) =>
    (await chen(salesBook.getCustomerList, { ...page, nameOrPhone })).list.map(one => one.name)
  // Takes a customer with more than one contact, so that a search which looks only at the first
  // would fail.
  const { id, name, contactInfos } = salesMarket.customers.find(
    one => one.accountId === chen.member.id && one.contactInfos!.length > 1,
  )!
  // Each contact gets a landline that differs in the last digit, so every search stands for one
  // person.
  const people = contactInfos!.map((one, index) => ({ ...one, tel: `0571-8812345${index}` }))
  salesMarket.customers.update(id, { contactInfos: people })
  for (const one of people)
    for (const text of [one.name, one.phone, one.tel]) expect(await found(text)).toContain(name)
})

// The number is shown as 139****4321. The whole number is found however it is spaced, and so are
// its last four digits. But 1398 and 54321 each reach into the hidden part, and a hit would give
// away a hidden digit.
test.each([
  ['13987654321', 1],
  ['139 8765 4321', 1],
  ['+86 139-8765-4321', 1],
  ['4321', 1],
  ['43 21', 1],
  ['1398', 0],
  ['54321', 0],
])(
  'a search of the pool for %s finds %i, since hidden digits match only as a whole',
  async (nameOrPhone, total) => {
    // The fleet belongs to a colleague, so `chen` meets it in the pool, where numbers are masked.
    await zhou(salesBook.addCustomer, fleet('隐藏号码车队', '13987654321'))
    expect(await chen(salesBook.getCustomerPoolList, { ...page, nameOrPhone })).toMatchObject({ total })
  },
)

// A company can't be renamed by an edit at all, while a person of category 3 is refused here only
// because the new name is blank.
test.each([
  [2, '改名车队', '公司名称不能修改'],
  [2, '', '请输入客户名称'],
  [3, ' ', '请输入客户名称'],
])('refuses to rename a customer of category %i to "%s"', async (customerCate, name, message) => {
  const { id } = await chen(salesBook.addCustomer, { customerCate, name: '原名' })
  await refused(chen(salesBook.editCustomer, { id, customerCate, name }), message)
})

// Each case puts one wrong value into a fleet that could otherwise be stored, so the message must
// come from that value. A negative stock gets the same wording as a text that isn't a number.
test.each<[Partial<CustomerSave>, string]>([
  [{ customerCate: 9 }, '请选择客户类型'],
  [{ sceneCustomerId: 987_654 }, '关联的场景客户不存在'],
  [{ electricityStock: '-3' }, '新能源保有量应为整数'],
  [{ customerCars: [{ carCate: 1, carCateName: '牵引车', carBrand: '', num: '两台' }] }, '车辆数量应为整数'],
])('stores no customer with %j', (wrong, message) =>
  refused(chen(salesBook.addCustomer, { ...fleet('校验测试车队'), ...wrong }), message),
)

test('refuses a conversion at once that could never pass', async () => {
  const { id } = await chen(salesBook.addCustomer, fleet('转换校验车队'))
  // The missing name is reported on submission, before a manager is asked about a conversion that
  // can't be carried out.
  await refused(chen(convertCustomer, { id, customerCate: 3, name: '' }), '请输入客户名称')
})

test('a requirement ends the reason for having none, also when a visit or a duplicate brings it', async () => {
  // Both customers that should change start with a stored reason for needing nothing.
  const needsNothing = { demandFlag: 0 as const, noDemandReason: '业务收缩', noDemandReasonCode: '1' }
  const intentionTruckRef = [{ predictBuyCarId: 'KT6-423', predictBuyCarName: 'KT6', buyNum: 2 }]
  const intention = { demandFlag: 1 as const, predictBuyTime: '2027-03', intentionTruckRef }
  const create = async (name: string, more: Partial<CustomerSave>) =>
    (await chen(salesBook.addCustomer, { ...fleet(name), ...more })).id
  const [visited, survivor, duplicate] = [
    await create('需求一号车队', needsNothing),
    await create('需求二号车队', needsNothing),
    await create('需求三号车队', { intention }),
  ]
  // This save has only the required fields and the requirement, without contacts, much as a visit
  // would send it.
  await chen(salesBook.editCustomer, { id: visited, name: '需求一号车队', customerCate: 2, intention })
  // The save itself brings no requirement. The only one comes from the duplicate that is merged.
  await chen(salesBook.editCustomer, { ...fleet('需求二号车队'), id: survivor, mergeCustomerId: duplicate })
  for (const id of [visited, survivor])
    expect(await chen(salesBook.companyDetail, { id })).toMatchObject({ demandFlag: 1, noDemandReason: '' })
})

test('tells in a row the last of the visits, and the month of the open requirement', async () => {
  const { list } = await chen(salesBook.getCustomerPoolList, { ...page, pageSize: 500 })
  // At least one row must have both values, or the comparisons below could pass on empty ones
  // alone.
  expect(list.some(row => row.lastVisitTime && row.predictBuyTime)).toBe(true)
  for (const { id, lastVisitTime, predictBuyTime } of list) {
    const { visitDetailsResps, intentionResps } = await chen(salesBook.companyDetail, { id })
    // The times sort correctly as text, so the last is the latest. A customer without visits has
    // an empty text in the row.
    const ends = visitDetailsResps.map(one => one.endVisitTime).sort()
    expect(lastVisitTime).toBe(ends.at(-1) ?? '')
    // Only an open requirement counts, so a customer whose requirements are all closed has no
    // month here.
    expect(predictBuyTime).toBe(intentionResps.find(one => one.demandFlag)?.predictBuyTime)
  }
})

test("a known number is found with and without the country's code", async () => {
  const { id } = await chen(salesBook.addCustomer, fleet('国家代码车队'))
  const { phone } = (await chen(salesBook.companyDetail, { id })).contactInfos![0]
  // The number is tried as it is stored, then with each of the two ways to write the country's
  // code.
  for (const typed of [phone, `+86${phone}`, `0086${phone}`])
    expect(
      (await chen(salesMarket.api.existCustomerPhone, { phone: typed, name: '展示' })).data,
    ).toMatchObject({
      exsit: true,
    })
})

test('four stars tell of a hotline order, however short the number is', async () => {
  const withOrder = salesMarket.customers.all(
    one => one.accountId === chen.member.id && salesMarket.visits.of(one.id).has400Order === true,
  )
  // Without such a customer the loop below would check nothing and still pass.
  expect(withOrder).not.toEqual([])
  for (const { id, name } of withOrder) {
    // Five digits are too few to hide the middle of, and without contacts the row has no other
    // number to show.
    salesMarket.customers.update(id, { phone: '95598', contactInfos: [] })
    const { list } = await chen(salesBook.getCustomerList, { ...page, nameOrPhone: name })
    expect(list.find(one => one.id === id)!.phone).toContain('****')
  }
})

test("a company's risk profile tells the numbers of its representative only to whoever has entered them, and keeps his when a colleague enters others", async () => {
  // Asks for the profile without submitting anything, as a page does when it opens.
  const company = { custType: 'company', companyName: '恒远物流有限公司', isUserSubmit: false } as const
  const [idCardCode, phoneNumber] = ['330102199001011234', '13705700001']
  const entered = { custName: '许文昌', idCardCode, phoneNum: phoneNumber, isUserSubmit: true }
  await chen(salesBook.riskProfile, { ...company, ...entered })
  // Gives whether the form must still be filled in, followed by the two numbers that the caller is
  // told.
  const numbers = async (who: typeof chen) => {
    const { isNeedForward, ...told } = await who(salesBook.riskProfile, company)
    return [isNeedForward, told.idCardCode, told.phoneNumber]
  }
  expect(await numbers(chen)).toEqual([false, idCardCode, phoneNumber])
  // The profile is there for `li` as well, without the form, but the numbers that a colleague
  // entered are left out.
  expect(await numbers(li)).toEqual([false, undefined, undefined])
  await li(salesBook.riskProfile, { ...company, ...entered, phoneNum: '13705700002' })
  expect(await numbers(li)).toEqual([false, idCardCode, '13705700002'])
  // The other number from `li` is kept beside the first, not in its place.
  expect(await numbers(chen)).toEqual([false, idCardCode, phoneNumber])
})

test('whoever corrects a name for the risk profile finds it again from the customer, until that is renamed', async () => {
  const { id } = await chen(salesBook.addCustomer, fleet('恒远车队'))
  const ask = (companyName: string, more = {}) =>
    chen(salesBook.riskProfile, {
      localCustId: String(id),
      custType: 'company',
      companyName,
      isUserSubmit: false,
      ...more,
    })
  // The name sent differs from the customer's own, and only the customer's id ties the two
  // together.
  await ask('恒远运输有限公司', { isUserSubmit: true, custName: '许文昌', idCardCode: '330102199001011234' })
  expect(await ask('恒远车队')).toMatchObject({ isNeedForward: false, companyName: '恒远运输有限公司' })
  const confirm = (name: string) =>
    ask(name, { isUserSubmit: true, custName: '许文昌', idCardCode: '330102199001011234' })
  await confirm('恒远物流有限公司')
  // Puts a minute between the two confirmations, so their times tell which is the later.
  setClock(now() + 60_000)
  await confirm('恒远运输有限公司')
  // The name confirmed last wins, although it had been confirmed once before the other.
  expect(await ask('恒远车队')).toMatchObject({ companyName: '恒远运输有限公司' })
  // Under a new name the customer's earlier correction no longer applies, so the form is asked for
  // again.
  expect(await ask('顺达车队')).toMatchObject({ isNeedForward: true })
})

test("a person's risk profile isn't shown for his namesake", async () => {
  const ask = (phoneNum: string, more = {}) =>
    chen(salesBook.riskProfile, {
      custType: 'person',
      custName: '张伟',
      phoneNum,
      isUserSubmit: false,
      ...more,
    })
  await ask('13705700001', { isUserSubmit: true, idCardCode: '330102199001011234' })
  expect(await ask('13705700001')).toMatchObject({ isNeedForward: false })
  // Same name but another phone: this may be someone else, so the form is asked for and the stored
  // identity number isn't told.
  const { isNeedForward, idCardCode } = await ask('13705700002')
  expect([isNeedForward, idCardCode]).toEqual([true, undefined])
  const confirm = (idCardCode: string) => ask('13705700002', { isUserSubmit: true, idCardCode })
  // This number has 17 digits, one short of the 18 of a mainland identity card.
  await refused(confirm('33010219900101123'), '身份证号不正确')
  // Documents from abroad are taken as entered, even one with only 16 digits, so length alone
  // isn't what refuses the number above.
  for (const foreign of ['E12345678', '3174012308900003'])
    expect(await confirm(foreign)).toMatchObject({ isNeedForward: false, idCardCode: foreign })
})
