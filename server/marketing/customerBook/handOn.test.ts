/*
 * Checks what follows a customer when someone else becomes responsible for him, when an assistant
 * leaves, or when two customers are merged: visits, to-dos, plans and requests. The tests share
 * the demo markets and their tables, so they first create customers of their own and look at
 * those, save for the one that hands on a salesperson's demo customers. Most call makeResponsible
 * or mergeInto directly, after setting up rows through the API or straight in the tables. They
 * then read the tables again, since the records fetched before the change don't show its result.
 */
import { expect, test } from 'vitest'
import { customerStatuses, type Flag } from '@/api/customerBook'
import { salesBook } from '@/api/marketing/crm'
import { visitStatuses, visitTypes } from '@/api/visits'
import { approvals } from '@server/core/approvals'
import { cast, type Actor } from '@server/core/cast'
import { inDays, nowText, thisMonth, today } from '@server/core/clock'
import { newId, seedAll } from '@server/core/database'
import { internationalCast } from '@server/gcustomer/cast'
import { internationalVisits } from '@server/gcustomer/visits'
import type { PlanRow } from '@server/marketing/monthPlans/plans'
import { newPlan } from '@server/marketing/monthPlans/saving'
import { salesPlans } from '@server/marketing/salesPlans'
import { salesVisits } from '@server/marketing/salesVisits'
import type { VisitMarket } from '@server/marketing/visits/visits'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantVisits } from '@server/tenantMarketing/visits'
import { person, phoneOf, refused, todosOf } from '@server/testing'
import { customerWith } from './customers'
import { hasOpenRequest, makeResponsible } from './rights'
import { mergeInto } from './merging'
import { createCustomer } from './saving'

/**
 * Creates a customer whom the actor looks after and reads his full record back by id. Name and
 * phone are the same on each call, so two calls give two separate but like-named customers, as the
 * merge tests need.
 */
const newCustomer = (book: VisitMarket['book'], actor: Actor) =>
  customerWith(
    book,
    createCustomer(book, { customerCate: 3, name: '沈国强', phone: '13705709999' }, person(actor).member).id,
  )

/**
 * Plans a visit through the API, as the given person, so that the rules for planning apply too.
 * The answer is the new visit's id, which the tests use to look it up.
 */
const plan = (who: ReturnType<typeof person>, customerId: number, visitType: number) =>
  who(salesVisits.api.newAddVisit, {
    visitType,
    version: 3,
    customerId,
    address: { address: '西园路18号', actTime: nowText() },
    goalList: [{ goal: '回款' }],
    planResult: '回访',
  })

// The same steps run in three markets, each with its own cast. The name of the first row's column
// also steers one expectation, because the market abroad lists no to-dos.
test.each<[string, VisitMarket, Actor, Actor]>([
  ['at home', salesVisits, cast.salesperson, cast.secondSalesperson],
  ['abroad', internationalVisits, internationalCast.representative, internationalCast.colleague],
  ['leasing', tenantVisits, tenantCast.officer, tenantCast.colleague],
])(
  'a new owner gets the visits and to-dos that wait: %s',
  async (where, { book, visits, todos }, former, owner) => {
    // The former owner's rows go straight into the tables, because a departed visit and a finished
    // to-do would otherwise take many calls to reach.
    const customer = newCustomer(book, former)
    const of = { memberId: former.memberId, customerId: customer.id, createTime: nowText() }
    const hotline = { ...of, visitType: visitTypes.offline, source: 2 }
    // One visit is still planned and one has been set out on. The first must move to the new
    // owner, the second must stay with the person who is on the way.
    const [waiting, begun] = [visitStatuses.planned, visitStatuses.departed].map(status =>
      visits.insert({ ...hotline, status }),
    )
    // All three to-dos are 30 days old and point to a visit, so that a renewed date and a cleared
    // visitId can both be seen after the handover.
    const [open, asked, done] = (['open', 'inApproval', 'done'] as const).map(state =>
      todos.insert({
        ...of,
        createTime: inDays(-30),
        subType: 101,
        content: '',
        overdueTime: nowText(),
        state,
        visitId: 1,
      }),
    )
    makeResponsible(book, customer, owner.memberId)
    const list = await todosOf(person(owner), `BF${open.id}`) // customers abroad have no to-dos
    // The to-do was created 30 days ago, yet the new owner sees today as its date: his time starts
    // with the handover.
    expect(list.map(one => one.submitTime.slice(0, 10))).toEqual(where === 'abroad' ? [] : [today()])
    expect(visits.get(waiting.id)).toMatchObject({ memberId: owner.memberId })
    // Both unfinished to-dos change hands, but the open one loses its link to the visit, while the
    // one in approval keeps it.
    const settled = [open, asked].map(({ id }) => todos.get(id)!)
    expect(settled.map(({ memberId, visitId }) => [memberId, visitId])).toEqual([
      [owner.memberId, undefined],
      [owner.memberId, 1],
    ])
    // What has been begun or done remains the former owner's work.
    expect([visits.get(begun.id), todos.get(done.id)]).toMatchObject([
      { memberId: former.memberId },
      { memberId: former.memberId },
    ])
  },
)

// Covers two ways in which a visit reaches the owner: a planned one when its assistant is removed,
// and a follow-up when the visit before it is finished by someone who has lost the customer.
test('who may see a customer no more leaves his planned and his next visit to the owner', async () => {
  const { book, visits, api } = salesVisits
  const [chen, jiang] = [cast.salesperson, cast.jiangsuSalesperson].map(person)
  const { id: customerId } = newCustomer(book, cast.salesperson)
  const assistant = { id: customerId, accountId: jiang.member.id, accountName: '' }
  await chen(book.api.inviteAssistant, assistant)
  const planned = await plan(jiang, customerId, visitTypes.offline)
  await chen(book.api.removeAssistant, assistant)
  expect(visits.get(planned)!.memberId).toBe(chen.member.id)

  // Chen departs and starts before the handover, so the visit stays his to finish. If it were
  // still planned, it would move to Jiang and the last call would test nothing.
  await chen(api.newVisitDepart, { id: planned })
  await chen(api.newVisitStart, { id: planned })
  makeResponsible(book, customerWith(book, customerId), jiang.member.id)
  const next = { nextVisit: 1 as const, nextVisitType: 1, nextVisitTime: nowText() }
  await chen(api.newVisitUpdate, { id: planned, finishVisit: 1, visitContent: '已报价', ...next })
  // The follow-up is created while Chen finishes his visit, but belongs to Jiang, who is
  // responsible by then.
  expect(visits.get(visits.get(planned)!.nextVisitId)).toMatchObject({ memberId: jiang.member.id })
})

// Plans and care rows must go member by member: one assistant's leaving, or a new owner, may not
// take the customer from another assistant who still has him.
test('who still looks after a customer goes on planning him when another assistant leaves', async () => {
  const { book } = salesVisits
  const { plans, careRows } = salesPlans
  const [chen, li, jiang] = [cast.salesperson, cast.secondSalesperson, cast.jiangsuSalesperson].map(person)
  const customer = newCustomer(book, cast.salesperson)
  const of = { customerId: customer.id, customerName: customer.name }
  for (const { member } of [li, jiang]) {
    await chen(book.api.inviteAssistant, { id: customer.id, accountId: member.id, accountName: '' })
    // The row holds just the customer and an id, hence the cast; the check below needs no more of
    // a plan row.
    plans.insert({ ...newPlan(member.id, thisMonth()), rows: [{ ...of, id: newId() } as PlanRow] })
    careRows.insert({ ...of, memberId: member.id, month: thisMonth(), planVisitCount: 2 })
  }
  // Gives two lists of member ids: those whose plan still has a row for the customer, and those
  // with a care row that isn't cancelled. Cancelled care rows stay in the table, so they have to
  // be left out here.
  const planners = () => [
    plans.all(one => one.rows.some(row => row.customerId === customer.id)).map(one => one.memberId),
    careRows.where('customerId', customer.id).flatMap(one => (one.canceled ? [] : one.memberId)),
  ]
  await chen(book.api.removeAssistant, { id: customer.id, accountId: jiang.member.id })
  expect(planners()).toEqual([[li.member.id], [li.member.id]])
  // The owner changes from Chen to a third salesperson. Li is still an assistant, so both lists
  // must stay as they were.
  makeResponsible(book, customerWith(book, customer.id), cast.thirdSalesperson.memberId)
  expect(planners()).toEqual([[li.member.id], [li.member.id]])
})

test('who gets back a customer whom he had lost goes on planning him', () => {
  const { book } = salesVisits
  const { id: customerId } = newCustomer(book, cast.salesperson)
  const { memberId } = cast.salesperson
  const plan = salesPlans.plans.insert({
    ...newPlan(memberId, thisMonth()),
    rows: [{ customerId, id: newId() } as PlanRow],
  })
  // The customer is marked as unowned and then given to the same member again. The handover must
  // not treat him as a former owner and strip his plan.
  const lost = book.customers.update(customerId, { customerStatus: customerStatuses.unowned })
  makeResponsible(book, lost, memberId)
  expect(salesPlans.plans.get(plan.id)!.rows).toEqual(plan.rows)
})

// A phone visit counts as begun through its content, even though its status isn't touched here: a
// call made or a first line of the report is enough. The third case adds the hotline source, which
// would otherwise show as an open order.
test.each([
  ['a call that he has made', { responsedPosition: 1 }, {}],
  ['a report that he has begun', { visitContent: '客户在开会' }, {}],
  ["a hotline order's call", { responsedPosition: 1 }, { source: 2 }],
] as const)(
  'a former owner finishes %s, which holds up nobody, and the next visit is the owner’s',
  async (_, begun, more) => {
    const { book, visits, api } = salesVisits
    const [chen, li] = [cast.salesperson, cast.secondSalesperson].map(person)
    const { id: customerId } = newCustomer(book, cast.salesperson)
    const id = await plan(chen, customerId, visitTypes.phone)
    visits.update(id, { ...begun, ...more })
    makeResponsible(book, customerWith(book, customerId), li.member.id)
    // The former owner's unfinished call must count neither as the customer's next visit nor as a
    // waiting hotline order.
    expect(book.visits.of(customerId)).toMatchObject({ has400Order: false, nextVisitTime: '' })
    // Li can plan a call of the same type while Chen's is still unfinished; a refusal here would
    // fail the test.
    const other = await plan(li, customerId, visitTypes.phone)

    const next = { nextVisit: 1 as const, nextVisitType: 1, nextVisitTime: nowText() }
    await chen(api.newVisitUpdate, { id, finishVisit: 1, visitContent: '已报价', ...next })
    const { status, nextVisitId } = visits.get(id)!
    // Chen completes his own call, and the follow-up goes to Li. Li's earlier plan must remain his
    // as well.
    expect([status, visits.get(nextVisitId)!.memberId]).toEqual([visitStatuses.completed, li.member.id])
    expect(visits.get(other)!.memberId).toBe(li.member.id)
  },
)

// Two handovers in a row show the difference: within the manager's region his visit stays with
// him, beyond it the visit goes to the new owner.
test("a manager's planned visit goes with its customer to another region's owner", () => {
  const { book, visits } = salesVisits
  const customer = newCustomer(book, cast.salesperson)
  const [zhou, li] = [cast.provinceManager, cast.secondSalesperson].map(({ memberId }) =>
    visits.insert({
      memberId,
      customerId: customer.id,
      visitType: visitTypes.offline,
      status: visitStatuses.planned,
      createTime: nowText(),
    }),
  )
  const ownerOf = ({ id }: { id: number }) => visits.get(id)!.memberId
  makeResponsible(book, customer, cast.secondSalesperson.memberId)
  // Li's visit was his from the start and he is now the owner, so neither visit moves.
  expect([zhou, li].map(ownerOf)).toEqual([cast.provinceManager.memberId, cast.secondSalesperson.memberId])
  makeResponsible(book, customerWith(book, customer.id), cast.jiangsuSalesperson.memberId)
  // Now both move, the manager's too. The mapped pair of numbers merely repeats the expected id
  // twice.
  expect([zhou, li].map(ownerOf)).toEqual([1, 2].map(() => cast.jiangsuSalesperson.memberId))
})

// The handover runs before the seeding on purpose. The salesperson must still end up with demo
// visits although his customers have gone to a colleague, so seeding may not rely on who owns them
// at that moment.
test('customers can be handed on before the demo visits to them are made', () => {
  const { book } = salesVisits
  for (const customer of book.customers.all(one => one.accountId === cast.salesperson.memberId))
    makeResponsible(book, customer, cast.secondSalesperson.memberId)
  seedAll()
  expect(salesVisits.visits.where('memberId', cast.salesperson.memberId)).not.toEqual([])
})

// The request becomes pointless once a third person is responsible, so it must be withdrawn, with
// the reason both in its log and in the message to the applicant.
test('an older request for a customer ends with his new owner, and whoever has asked hears why', async () => {
  const { book } = salesVisits
  const customer = newCustomer(book, cast.provinceManager)
  await person(cast.salesperson)(salesBook.submitCustomerApplyChargeAudit, {
    toAssignCustomers: [{ customerId: customer.id, name: '' }],
    applyType: 'charge',
  })
  expect(hasOpenRequest(book, customer.id)).toBe(true)
  const pushes = await phoneOf(person(cast.salesperson))
  makeResponsible(book, customer, cast.secondSalesperson.memberId)
  // The message arrives some time after makeResponsible has returned, so the check is repeated
  // until it is there.
  await expect.poll(() => pushes.at(-1)).toMatch(/^申请成为责任人.* 已结束：.*责任人已变更/)
  const request = approvals.all(one => one.data.customerIds?.includes(customer.id)).at(-1)!
  expect(request.state).toBe('withdrawn')
  expect(request.log.at(-1)!.comment).toMatch(/责任人已变更/)
})

// The last column is the category of the customer who will be merged away; the remaining one has
// category 2 in both cases.
test.each<[string, VisitMarket, Actor, Actor, category: number]>([
  ['at home', salesVisits, cast.salesperson, cast.secondSalesperson, 2],
  [
    'abroad, where an agent becomes an enterprise',
    internationalVisits,
    internationalCast.representative,
    internationalCast.otherRegion,
    4,
  ],
])(
  'an open visit follows its customer into a merge, and stands in the way of a transfer: %s',
  async (_, { api, book }, seller, receiver, customerCate) => {
    const who = person(seller)
    const { id: visited } = await who(book.api.addCustomer, { customerCate, name: '待拜访客户' })
    const visit = await who(api.newAddVisit, {
      visitType: visitTypes.offline,
      version: 3,
      customerId: visited,
      address: { address: '西园路18号', actTime: `${inDays(1)}T11:00:00+08:00`, timezone: 'UTC+8' },
      goalList: [{ goal: '洽谈报价' }],
    })
    const form = { customerCate: 2, name: '合并后的车队' }
    const { id } = await who(book.api.addCustomer, form)
    // The customer with this id remains, and the one in mergeCustomerId is absorbed. The visit was
    // planned for the absorbed one.
    await who(book.api.mergeUpdate, { ...form, id, mergeCustomerId: visited })
    expect(await who(api.newVisitDetail, { id: visit })).toMatchObject({ customerId: id })
    const people = { accountId: receiver.memberId, accountName: '', customerName: '' }
    // The refusal is asked of the remaining customer, which proves that the moved visit counts as
    // his.
    await refused(
      who(book.api.customerTransfer, { id, ...people, transferReason: '调区' }),
      '此客户有未开始/进行中的拜访，请先完成拜访',
    )
  },
)

// Both customers answer some of the same questions, so the test shows which side wins for each
// field.
test('a merge fills what the customer lacks, and keeps what he says himself', () => {
  const { book } = salesVisits
  const [into, from] = [newCustomer(book, cast.salesperson), newCustomer(book, cast.salesperson)]
  const transport = { haveStation: 1, meetRequire: 1, haveStationPlan: 0, onewayMileage: 80 } as const
  const place = { provinceName: '浙江省', cityName: '宁波市', address: '明州路8号' }
  // The scene type is a real answer and must stay 2. The -1 for the station is none, so it must
  // give way to the other's 1.
  book.customers.update(into.id, { sceneType: 2, transport: { haveStation: -1 } })
  book.customers.update(from.id, { ...place, sceneType: 3, sceneName: '港口', remark: '老客户', transport })
  mergeInto(book, into.id, customerWith(book, from.id))
  // The absorbed customer's id still leads to the merged record, whose own id is that of the
  // remaining one.
  const merged = customerWith(book, from.id)
  expect(merged).toMatchObject({ id: into.id, ...place, sceneType: 2, remark: '老客户', transport })
  // The port belongs to scene type 3, which wasn't taken over, so its name must not end up beside
  // type 2.
  expect(merged.sceneName).toBeUndefined()
})

test('after a merge the open requirement is on top, whichever of the two had it', () => {
  const { book } = salesVisits
  // The month of purchase is cut from the given time, so '2026-01-05 10:00:00' gives '2026-01'.
  const wish = (demandFlag: Flag, updateTime: string) => ({
    demandFlag,
    updateTime,
    predictBuyTime: updateTime.slice(0, 7),
    truckRefResps: [],
  })
  const [closed, open] = [wish(0, '2026-01-05 10:00:00'), wish(1, '2026-02-05 10:00:00')]
  const merged = (...wishes: (typeof open)[][]) => {
    const [into, from] = wishes.map(intentions =>
      book.customers.update(newCustomer(book, cast.salesperson).id, { intentions }),
    )
    mergeInto(book, into.id, from)
    return customerWith(book, into.id).intentions
  }
  expect(merged([closed], [open])).toEqual([open, closed])
  // Both have an open requirement here. The remaining customer's own one wins, although the
  // other's is a month newer.
  expect(merged([open, closed], [{ ...open, updateTime: '2026-03-05 10:00:00' }])[0]).toEqual(open)
})
