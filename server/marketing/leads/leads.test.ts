/*
 * Plays salespeople and managers against the served lead calls and checks what each of them then
 * sees in lists, to-dos, visits and phone messages. Most tests pick a demo lead by its status, act
 * on it as one person and look at it as another. Some write to the stored lead directly to reach a
 * state quickly, and those that depend on days set the clock first. The tests show the statuses as
 * 10 before the first call, 20 after it, 30 with a customer and 40 closed.
 */
import { expect, test } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import {
  addOperateRecord,
  checkClueByPhone,
  clueNewCloseClue,
  clueNewDetail,
  clueNewTransfer,
  clueTransferCandidates,
  contactFirst,
  customerCluePut,
  knownPhone,
  manualImport,
  myClueList,
  regionalLeadPoolAssign,
  regionalLeadPoolList,
} from '@/api/marketing/regionalLeadPool'
import { salesVisitApi } from '@/api/marketing/visits'
import { visitTypes } from '@/api/visits'
import { cast, type Actor } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { contractOf, saleOrders, shipOrder } from '@server/marketing/contracts/orders'
import { hasOpenRequest, makeResponsible } from '@server/marketing/customerBook/rights'
import { planOf } from '@server/marketing/monthPlans/plans'
import { salesMarket } from '@server/marketing/salesCustomers'
import { unitOf } from '@server/marketing/salesOrganisation'
import { salesPlans } from '@server/marketing/salesPlans'
import { salesVisits } from '@server/marketing/salesVisits'
import { decideApproval, person, phoneOf, refused, todosOf } from '@server/testing'
import { regionalLeads, type SalesLead } from './leads'

const all = { pageNum: 1, pageSize: 100 }
/**
 * The province is the first two digits of the city: 3301 gives 33.
 */
const reported = (phone: string, city: string) => ({
  name: '高志远',
  phone,
  registrationProvince: city.slice(0, 2),
  registrationProvinceName: '',
  registrationCity: city,
  registrationCityName: '',
  channelParentName: '',
})
/**
 * Relies on the demo leads giving this salesperson one in each status asked for: index 0 is
 * waiting, 2 converted, 7 closed and 11 followed. Without a match it returns undefined, and the
 * test fails on reading the lead.
 */
const ownLeadAt = (status: number) =>
  regionalLeads.all(one => one.memberId === cast.salesperson.memberId && one.status === status)[0]

/**
 * Sends no responsibleNames, so the check for an owner who changed meanwhile doesn't come into
 * play.
 */
const assign = (clueIds: string[], to: Actor = cast.thirdSalesperson, by: Actor = cast.provinceManager) =>
  person(by)(regionalLeadPoolAssign, { clueIds, assignAccountId: to.memberId, assignReason: '调区' })

test("a lead of the own region is the reporter's; another waits in its pool", async () => {
  const seller = person(cast.salesperson)
  // 3301 lies in the reporter's own region, 1301 in the north.
  await seller(manualImport, [reported('13911110001', '3301'), reported('0311-1234567', '1301')])
  expect(regionalLeads.only({ phone: '13911110001' }).memberId).toBe(cast.salesperson.memberId)
  const far = { nameOrPhone: '0311-1234567', ...all }
  expect((await person(cast.northBranchHead)(regionalLeadPoolList, far)).list).toMatchObject([
    { clueResponsibleName: '' },
  ])
  expect((await person(cast.provinceManager)(regionalLeadPoolList, far)).total).toBe(0)
  // The reporter finds the far lead by reporterId, although he doesn't own it.
  expect((await seller(myClueList, all)).list.map(one => one.cluePhone)).toContain('0311-1234567')
  await refused(seller(manualImport, [reported('13911110001', '3301')]), knownPhone)
})

test('no other region reads a lead, or takes it', async () => {
  const { number } = ownLeadAt(10)
  await refused(person(cast.northSalesperson)(clueNewDetail, { clueId: number }), '线索不存在')
  // The assignee is one of the north branch head's own people, so the refusal comes from the lead
  // and not from the choice of person.
  await refused(assign([number], cast.northSalesperson, cast.northBranchHead), `线索${number}不存在`)
})

test('a buyer whose lead was closed can be reported again, and waits where he is now', async () => {
  const { id, phone } = ownLeadAt(20)
  regionalLeads.update(id, { status: 40 })
  const north = person(cast.northSalesperson)
  // A closed lead doesn't count as a known phone, which is what lets the buyer be reported again.
  expect(await north(checkClueByPhone, { phone })).toEqual({ clueExists: false })
  await north(manualImport, [reported(phone, '3201')])
  // `only` together with the same id shows that the old lead is reopened instead of a second one
  // being added.
  const { memberId, ...lead } = regionalLeads.only({ phone })
  expect(lead).toMatchObject({ id, status: 10, unitId: unitOf(cast.jiangsuManager.memberId)!.id })
  // The city 3201 belongs to the Jiangsu unit and the reporter is from the north, so neither he
  // nor the former owner gets the lead.
  expect(memberId).toBeUndefined()
  expect((await north(myClueList, all)).list.map(one => one.cluePhone)).toContain(phone)
  expect(await north(checkClueByPhone, { phone })).toEqual({ clueExists: true })
})

test('a buyer who comes back by a colleague from elsewhere is called by whoever knows him', async () => {
  const { id, phone, number } = ownLeadAt(20)
  const isLeft = async (who: Actor) => (await todosOf(person(who), number)).length
  regionalLeads.update(id, { status: 40 })
  // The city is in the region of the former owner, who is still on the closed lead. He gets the
  // to-do, and the manager has nothing to assign.
  await person(cast.northSalesperson)(manualImport, [reported(phone, '3301')])
  expect([await isLeft(cast.salesperson), await isLeft(cast.provinceManager)]).toEqual([1, 0])
})

test('a buyer who comes back stands first in the list, and is called before he is given up again', async () => {
  const { phone, number: clueId } = ownLeadAt(40)
  const seller = person(cast.salesperson)
  await seller(manualImport, [reported(phone, '3301')])
  // Lists are sorted by creation time, so first place means that the time was renewed.
  expect((await seller(myClueList, all)).list[0].clueNum).toBe(clueId)
  // A seeded closed lead carries an old contact; the one at index 7 was called 4 days before. Zero
  // days and no right to close show that this contact no longer counts.
  expect(await seller(clueNewDetail, { clueId })).toMatchObject({ canCloseClue: false, overdueDay: 0 })
})

test('a lead has led to a deal once its customer gets a truck', async () => {
  const order = saleOrders.find(one => one.status === '待发货')!
  // Ties the lead to the customer of an order that is about to ship, so that shipping has a lead
  // to find.
  const { number } = regionalLeads.update(ownLeadAt(30).id, { customerId: contractOf(order).customerId })
  shipOrder(order)
  const { list } = await person(cast.salesperson)(myClueList, all)
  expect(list.find(one => one.clueNum === number)).toMatchObject({
    clueStatusName: '已成交',
    haveOrderNum: 1,
  })
})

test('closing needs a contact, unless the customer is there already', async () => {
  const seller = person(cast.salesperson)
  const clueId = ownLeadAt(10).number
  await refused(
    seller(clueNewCloseClue, { clueId, closeReason: 1, closeReasonSecond: 101, closeRemark: ' ' }),
    contactFirst,
  )
  // Code 4 goes through with neither contact, detail nor remark.
  await seller(clueNewCloseClue, { clueId, closeReason: 4 })
  // The owner stays on a closed lead, so he is told that it is closed and not that somebody else
  // has it.
  await refused(seller(addOperateRecord, { clueNum: clueId }), '线索已关闭')
})

test('a lead is in work once it was called and converted once it has a customer, and a transfer by region takes its owner away', async () => {
  const seller = person(cast.salesperson)
  const { id, number } = ownLeadAt(10)
  await seller(addOperateRecord, { clueNum: number })
  expect(regionalLeads.get(id)!.status).toBe(20)
  // Borrows the customer of another lead of the same salesperson.
  const customerId = ownLeadAt(30).customerId!
  await seller(customerCluePut, { id: customerId, clueNum: number })
  expect(regionalLeads.get(id)).toMatchObject({ status: 30, customerId })

  const other = ownLeadAt(10)
  await seller(addOperateRecord, { clueNum: other.number })
  await seller(clueNewTransfer, { clueId: other.number, regionCode: '3201', transferReason: '客户在南京' })
  expect(regionalLeads.get(other.id)!.memberId).toBeUndefined()
  expect(regionalLeads.get(other.id)!.status).toBe(10) // the lead is back in the pool
  // 3201 is served by the unit of the Jiangsu manager, so the lead lands in his pool.
  expect(regionalLeads.get(other.id)!.unitId).toBe(unitOf(cast.jiangsuManager.memberId)!.id)
})

test('a lead goes to a colleague of its branch, and to nobody else', async () => {
  const seller = person(cast.salesperson)
  const { id, number: clueId } = ownLeadAt(10)
  const { name } = person(cast.thirdSalesperson).member
  const [colleague] = await seller(clueTransferCandidates, { clueId, nameOrPhone: name })
  // The branch head of the north is outside the lead's branch and so not among the colleagues.
  await refused(
    seller(clueNewTransfer, { clueId, accountId: cast.northBranchHead.memberId }),
    '请选择被分配人',
  )
  await seller(clueNewTransfer, { clueId, accountId: colleague.id })
  expect(regionalLeads.get(id)!.memberId).toBe(cast.thirdSalesperson.memberId)
  // The second try comes from the former owner, who no longer holds the lead.
  await refused(seller(clueNewTransfer, { clueId, accountId: colleague.id }), /已转给他人/)
})

test('a lead is done for whoever called, and not for whoever passed it on before', async () => {
  const seller = person(cast.salesperson)
  const done = (clueId: string) => todosOf(seller, clueId, 'MY_FINISH')
  const transfer = (clueId: string, to: object) => seller(clueNewTransfer, { clueId, ...to })
  const elsewhere = { regionCode: '3201', transferReason: '客户在南京' }
  // Needs three waiting leads: one is called and then passed on, one goes to another region
  // uncalled, and one goes to a colleague uncalled.
  const [called, first, second] = regionalLeads
    .all(one => one.memberId === cast.salesperson.memberId && one.status === 10)
    .map(one => one.number)
  await seller(addOperateRecord, { clueNum: called })
  await transfer(called, elsewhere)
  await transfer(first, elsewhere)
  await transfer(second, { accountId: cast.thirdSalesperson.memberId })
  // toMatchObject compares array lengths, so [{}] asks for exactly one finished entry of whatever
  // content and [] for none.
  expect([await done(called), await done(first), await done(second)]).toMatchObject([[{}], [], []])
})

test('a lead that was called last evening counts one day in the morning', async () => {
  const { id, number: clueId } = regionalLeads.find(one => one.memberId === cast.salesperson.memberId)!
  regionalLeads.update(id, { contactTime: '2026-12-15 18:00:00' })
  // Only 14 hours have passed since the call, which whole days between the two times would count
  // as 0. The dates differ by 1.
  setClock('2026-12-16 08:00')
  expect((await person(cast.salesperson)(clueNewDetail, { clueId })).overdueDay).toBe(1)
})

test("a new lead is its owner's to-do until he calls, and without an owner its region's manager's", async () => {
  const seller = person(cast.salesperson)
  // A to-do title is the name followed by a bracketed region, so the opening bracket ties the
  // search to titles of this form.
  const kindsFor = async (who: Actor) => (await todosOf(person(who), '高志远（')).map(one => one.bizTypeDesc)
  // Both leads carry the same name and are told apart by who sees them: 3301 becomes the
  // reporter's own, 3201 waits for the Jiangsu manager.
  await seller(manualImport, [reported('13911110001', '3301'), reported('13911110002', '3201')])
  expect(await kindsFor(cast.salesperson)).toEqual(['区域线索跟进'])
  expect(await kindsFor(cast.jiangsuManager)).toEqual(['区域线索分配'])
  await seller(addOperateRecord, { clueNum: regionalLeads.only({ phone: '13911110001' }).number })
  expect(await kindsFor(cast.salesperson)).toEqual([])
})

test('a lead that was in work is a to-do for its new owner, and his to close only once he has called too', async () => {
  const lead = ownLeadAt(20)
  const assignee = person(cast.thirdSalesperson)
  const todos = () => todosOf(assignee, lead.number)
  await assign([lead.number])
  // A followed lead alone would be no to-do. This one is, because the assignment marks it as
  // handed on.
  expect(await todos()).toMatchObject([{ bizTypeDesc: '区域线索跟进' }])
  const closing = { clueId: lead.number, closeReason: 1, closeReasonSecond: 101, closeRemark: '暂缓' }
  // The former owner's call doesn't give the new owner the right to close.
  await refused(assignee(clueNewCloseClue, closing), contactFirst)
  await assignee(addOperateRecord, { clueNum: lead.number })
  expect(await todos()).toEqual([])
  await assignee(clueNewCloseClue, closing)
})

test('a lead that is assigned to its owner once more stays as he has left it', async () => {
  const lead = ownLeadAt(20)
  await assign([lead.number], cast.salesperson)
  // Compares the whole record, so a new history entry or a handed-on mark would fail here too.
  expect(regionalLeads.get(lead.id)).toEqual(lead)
})

test('one lead that may not move stops the whole batch, and so does the 501st', async () => {
  const open = ownLeadAt(10)
  // The open lead stands first and is already assigned when the closed one refuses. Finding it
  // unchanged below shows that the refusal takes back what the batch had written.
  await refused(assign([open.number, ownLeadAt(40).number]), /已关闭/)
  // The limit counts the numbers as sent, before repeated ones are dropped: 501 times the same
  // number is too many.
  await refused(assign(Array(501).fill(open.number)), '分配线索数量不能超过500条')
  expect(regionalLeads.get(open.id)).toEqual(open)
})

test("a customer that moves with its lead leaves the former owner's plan, and both owners hear so", async () => {
  setClock('2026-12-26 10:00')
  const lost = await phoneOf(person(cast.salesperson))
  const got = await phoneOf(person(cast.thirdSalesperson))
  const planned = () =>
    planOf(salesPlans, cast.salesperson.memberId, '2026-12')!.rows.map(row => row.customerId)
  // Takes a customer from the former owner's own plan, so that there is a row to lose.
  const [customerId] = planned()
  const { number } = regionalLeads.update(ownLeadAt(30).id, { customerId })
  await assign([number])
  expect(planned()).not.toContain(customerId)
  const { name } = salesMarket.customers.get(customerId)!
  const [from, to] = [cast.provinceManager.name, cast.thirdSalesperson.name]
  // Polls because the message may arrive after the call has returned.
  await expect.poll(() => lost).toContain(`${name}的责任人已变更为${to}`)
  await expect.poll(() => got).toContain(`${from}将${name}分配给您：调区`)
})

test('what was a lead goes with its customer, and only its owner reports calls', async () => {
  const { id, number: clueNum, customerId } = ownLeadAt(30)
  // Only the customer is moved here; the lead has to follow by itself.
  makeResponsible(salesMarket, salesMarket.customers.get(customerId)!, cast.thirdSalesperson.memberId)
  expect(regionalLeads.get(id)!.memberId).toBe(cast.thirdSalesperson.memberId)
  await refused(person(cast.salesperson)(addOperateRecord, { clueNum }), /已转给他人/)
})

test("a colleague's customer, whom the lead's owner only assists with, stays his when the lead is assigned", async () => {
  const lead = ownLeadAt(30)
  const { secondSalesperson: colleague, thirdSalesperson: assignee } = cast
  // With a colleague as the customer's owner, the customer no longer goes with the lead, and the
  // assignment moves the lead alone.
  const customer = salesMarket.customers.update(lead.customerId!, { accountId: colleague.memberId })
  await assign([lead.number])
  expect(regionalLeads.get(lead.id)!.memberId).toBe(assignee.memberId)
  expect(salesMarket.customers.get(customer.id)!.accountId).toBe(colleague.memberId)
})

/**
 * The visit is set for 11:00 on 2026-12-16, so the tests using it put the clock at 10:00 that day.
 * It hangs on the lead by clueNum and returns the visit's id.
 */
const planVisit = (seller: ReturnType<typeof person>, { number: clueNum, phone }: SalesLead) =>
  seller(salesVisitApi.newAddVisit, {
    visitType: visitTypes.lead,
    version: 3,
    clueNum,
    cluePhone: phone,
    address: { address: '', actTime: '2026-12-16 11:00:00' },
    goalList: [],
    planResult: '了解需求',
  })

test('the visit planned for a lead is found by its number, follows it to its new owner, and is off once it is closed', async () => {
  setClock('2026-12-16 10:00')
  const [seller, other] = [cast.salesperson, cast.thirdSalesperson].map(person)
  const lead = ownLeadAt(10)
  const id = await planVisit(seller, lead)
  const found = await seller(salesVisitApi.visitList, { nameOrPhone: lead.phone, pageNum: 1, pageSize: 9 })
  expect(found.data.list).toMatchObject([{ id, customerPhone: lead.phone }])
  // Kept for comparison: the assignment may touch the visit to this lead and no other.
  const others = () => salesVisits.visits.all(one => one.id !== id)
  const before = others()
  await assign([lead.number])
  expect(others()).toEqual(before)
  // For the former owner the visit is gone, not merely locked.
  await refused(seller(salesVisitApi.newVisitFinish, { id }), 404)
  expect(await other(salesVisitApi.newVisitDetail, { id })).toMatchObject({ canEdit: true })
  // Code 4 lets the new owner close without having called. Closing passes the lead to nobody,
  // which cancels the open visit.
  await other(clueNewCloseClue, { clueId: lead.number, closeReason: 4 })
  expect(await other(salesVisitApi.newVisitDetail, { id })).toMatchObject({ status: 4 })
})

test('what a buyer has said before he became a customer stands among his visits', async () => {
  setClock('2026-12-16 10:00')
  const seller = person(cast.salesperson)
  const lead = ownLeadAt(10)
  const { number: clueNum, phone, name } = lead
  const id = await planVisit(seller, lead)
  await seller(salesVisitApi.newVisitUpdate, { id, visitedRemark: '要三台牵引车' })
  // A finished visit counts as a contact, as a call does: the lead moves to 20 and may be closed.
  await seller(salesVisitApi.newVisitFinish, { id })
  expect(await seller(clueNewDetail, { clueId: clueNum })).toMatchObject({
    clueStatus: 20,
    canCloseClue: true,
  })
  // The lead's number is sent along, which links the new customer to the visit made before he
  // existed.
  const customer = await seller(salesBook.addCustomer, { customerCate: 3, name, phone, clueNum })
  const { visitDetailsResps } = await seller(salesBook.companyDetail, customer)
  expect(visitDetailsResps).toMatchObject([{ visitContent: '要三台牵引车' }])
})

// Each row gives a change made to the lead between the request and its approval, and the status
// expected afterwards. Only an open lead that is still the applicant's is converted.
test.each([
  ['an open lead becomes the customer', {}, 30],
  ['a lead that was closed meanwhile stays closed', { status: 40 }, 40],
  ['a lead that was handed on meanwhile stays open', { memberId: cast.thirdSalesperson.memberId }, 10],
])('when a request for a customer passes, %s', async (_, meanwhile, status) => {
  const { id, number } = ownLeadAt(10)
  // The customer must belong to somebody else and have no request open, or there would be nothing
  // to apply for.
  const customer = salesMarket.customers.find(
    one => one.accountId === cast.secondSalesperson.memberId && !hasOpenRequest(salesMarket, one.id),
  )!
  await person(cast.salesperson)(salesBook.submitCustomerApplyChargeAudit, {
    toAssignCustomers: [{ customerId: customer.id, name: '' }],
    applyType: 'charge',
    clueNum: number,
  })
  regionalLeads.update(id, meanwhile)
  decideApproval(`申请成为责任人：${customer.name}`)
  expect(regionalLeads.get(id)!.status).toBe(status)
})

test('a lead from a province without a region waits for any branch head', async () => {
  const seller = person(cast.salesperson)
  await seller(manualImport, [reported('13911110009', '5401')])
  const seenBy = async (actor: Actor) =>
    (await person(actor)(regionalLeadPoolList, { nameOrPhone: '13911110009', ...all })).total
  // No region serves 5401, so the lead has no unit. A province manager doesn't see such a lead,
  // while a branch head does.
  expect([await seenBy(cast.branchHead), await seenBy(cast.provinceManager)]).toEqual([1, 0])
  // Another branch head has the to-do as well, so it isn't tied to one branch.
  expect(await todosOf(person(cast.northBranchHead), '高志远')).toHaveLength(1)
})
