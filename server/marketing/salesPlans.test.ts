import { sumBy } from 'es-toolkit'
import { beforeEach, expect, test } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import {
  addWorkLog,
  clockItem,
  clockItemDetail,
  visitTargetDel,
  visitTargetList,
  visitTargetModify,
} from '@/api/marketing/dailyWork'
import {
  getCompanySum,
  getKeyCustomerList,
  getRecommendCustomerList,
  keyKinds,
  postRecommendCustomer,
  removeKeyCustomer,
} from '@/api/marketing/keyCustomers'
import {
  deleteLostOrder,
  getLostOrderBdCandidates,
  getLostOrderBdList,
  relateLostOrderAudit,
  saveLostOrder2,
} from '@/api/marketing/lostOrders'
import { salesPlanApi, visitPlanReplayDetail, visitPlanReplaySave } from '@/api/marketing/monthPlans'
import { planStatuses, type PlanCustomer, type PlanSave } from '@/api/monthPlans'
import { initiatorWithdraw } from '@/api/workflow/audit'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { newId } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { decideApproval, person, refused, todosOf } from '@server/testing'
import { salesCast } from './cast'
import { customerWith } from './customerBook/customers'
import { mergeInto } from './customerBook/merging'
import { makeResponsible } from './customerBook/rights'
import { keyCustomers } from './keyCustomers'
import { demoLostOrders } from './lostOrders/demo'
import { lostOrders } from './lostOrders/lostOrders'
import { planOf } from './monthPlans/plans'
import { salesMarket } from './salesCustomers'
import { salesPlans } from './salesPlans'

const { checkAddMonth, getChangeLogList, saveCustomerRelationship, visitPlanDetail, visitPlanSave } =
  salesPlanApi
const { important, key } = keyKinds
let chen: ReturnType<typeof person>

beforeEach(() => {
  setClock('2026-12-26 10:00')
  chen = person(cast.salesperson)
})

const planIn = (month: string) => planOf(salesPlans, cast.salesperson.memberId, month)!
const december = () => chen(visitPlanDetail, { id: planIn('2026-12').id })
const january = (customerList: PlanCustomer[], more?: Partial<PlanSave>) =>
  chen(visitPlanSave, {
    id: null,
    visitMonth: '2027-01',
    marketShare: 30,
    isSubmit: true,
    customerList,
    ...more,
  })
const change = (customerList: PlanCustomer[], isSubmit = true) =>
  january(customerList, { id: planIn('2026-12').id, visitMonth: '2026-12', isSubmit })
const handOn = ({ customerId }: PlanCustomer) =>
  makeResponsible(salesMarket, customerWith(salesMarket, customerId), cast.secondSalesperson.memberId)

test.each([
  ['2026-12-15 10:00', undefined],
  ['2026-12-24 10:00', undefined],
  ['2026-12-25 00:00', '2027-01-01 00:00:00'],
  ['2027-01-01 00:30', '2027-01-01 00:00:00'],
  ['2027-01-15 10:00', '2027-01-01 00:00:00'],
  ['2027-01-16 00:00', undefined],
])('at %s the month to plan is %s', async (time, month) => {
  await december()
  setClock(time)
  expect(await person(cast.salesperson)(checkAddMonth)).toBe(month)
})

test('a month has one plan, of sound rows and own customers', async () => {
  const [first, second] = (await december()).customerList
  await refused(january([{ ...first, buyNum: 1.5 }]), '台数应为不小于0的整数')
  await refused(january([{ ...first, onewayMileage: -1 }]), '单程路线距离不能小于0')
  await refused(january([first, first]), '同一客户不能重复添加')
  handOn(second)
  expect(await january([first, second])).toMatchObject({
    code: 2,
    canNotSubmitCustomerList: [{ customerId: second.customerId }],
  })
  expect(await january([first])).toEqual({ code: 1 })
  expect(await january([first])).toMatchObject({ code: 91101 })
  expect(await chen(salesBook.customerPlanMonth, { customerId: first.customerId })).toEqual([
    '2026-12,400',
    '2027-01,200',
  ])
})

test('a target holds until another is issued, so plans can be submitted for years', async () => {
  const { customerList } = await december()
  setClock('2028-12-26 10:00')
  const plan = { id: null, visitMonth: '2029-01', marketShare: 30, isSubmit: true, customerList }
  expect(await person(cast.salesperson)(visitPlanSave, plan)).toEqual({ code: 1 })
})

test('a plan, and who chooses among its customers, names them as they are called now', async () => {
  const [{ customerId }] = (await december()).customerList
  salesMarket.customers.update(Number(customerId), { name: '新名车队' })
  const offered = { type: important, buyMonth: '202612', pageNum: 1, pageSize: 100 }
  const { list } = await person(cast.provinceManager)(getRecommendCustomerList, offered)
  const rows = [(await december()).customerList, list].map(some =>
    some.find(one => one.customerId === customerId),
  )
  expect(rows.map(row => row?.customerName)).toEqual(['新名车队', '新名车队'])
})

const log = () => ({ visitPlanId: planIn('2026-12').id, pageNum: 1, pageSize: 80 })

test.each([
  ['refused', planStatuses.rejected, () => decideApproval('拜访计划变更', 'reject')],
  [
    'withdrawn',
    planStatuses.draft,
    async () => chen(initiatorWithdraw, { auditId: (await december()).auditId!, remark: '撤回' }),
  ],
] as const)(
  'a change of an approved plan that was %s stays with its author until it passes, with its reason',
  async (_, status, end) => {
    const [first, ...others] = (await december()).customerList
    const edited = { ...first, optType: '2', transportScale: 99 }
    await refused(change([edited, ...others]), '请选择修改拜访计划理由')
    const changeLogReq = { changeType: '3', changeReason: '4', otherReason: '运量上涨' }
    const rows = [{ ...edited, changeLogReq }, ...others]
    await refused(change(rows, false), '已审批的计划不能保存为草稿')
    await change(rows)

    const [zhou, wang] = [cast.provinceManager, cast.branchHead].map(person)
    const seenBy = async (who: typeof chen) => {
      const plan = await who(visitPlanDetail, { id: planIn('2026-12').id })
      const { total } = await who(getChangeLogList, log())
      return [plan.status, plan.customerList[0].transportScale, total]
    }
    const { draft, waiting, approved } = planStatuses
    const before = [approved, 80, 0]
    expect(await Promise.all([chen, zhou, wang].map(seenBy))).toEqual([
      [waiting, 99, 1],
      [waiting, 99, 1],
      before,
    ])
    await end()
    expect(await Promise.all([chen, zhou].map(seenBy))).toEqual([[status, 99, 1], before])

    const corrected = { ...edited, transportScale: 95 }
    await change([corrected, ...others], false)
    expect(await Promise.all([chen, zhou].map(seenBy))).toEqual([[draft, 95, 1], before])
    await change((await december()).customerList)
    decideApproval('拜访计划变更')
    expect(await Promise.all([chen, zhou].map(seenBy))).toEqual([
      [approved, 95, 1],
      [approved, 95, 1],
    ])
    const [{ beforeChange, afterChange, otherReason }] = (await chen(getChangeLogList, log())).list
    expect([beforeChange, afterChange].map(text => JSON.parse(text!).transportScale)).toEqual([80, 95])
    expect(otherReason).toBe('运量上涨')
    const { submitTime, passTime } = await december()
    expect(submitTime! <= passTime!).toBe(true)
  },
)

test('of customers that were synchronised once more, only those that have changed make a change', async () => {
  const [first, second, third] = (await december()).customerList.map(row => ({
    ...row,
    optType: '2',
    isSyncOrderCustomer: '1',
    intentionList: row.intentionList?.map(truck => ({ ...truck, optType: '2' })),
  }))
  await change([first, second, third])
  decideApproval('拜访计划变更')
  const { changes } = planIn('2026-12')
  const again = { customerList: [first, second, third] }
  await refused(change(again.customerList), '您未修改任何信息，请修改后提交')
  await change([{ ...first, transportScale: 99 }, second, third])
  decideApproval('拜访计划变更')
  expect(planIn('2026-12').changes).toHaveLength(changes.length + 1)
})

test('a refused plan waits for its representative until he has submitted it again, or its month is over', async () => {
  const toCorrect = () => todosOf(chen, '2027-01 被驳回')
  const { customerList } = await december()
  await january(customerList)
  expect(await toCorrect()).toEqual([])
  decideApproval('拜访计划：陈立 2027-01', 'reject')
  const { id } = planIn('2027-01')
  expect(await toCorrect()).toMatchObject([{ appUrl: expect.stringContaining(`id=${id}`) }])
  setClock('2027-02-01 10:00')
  expect(await toCorrect()).toEqual([])
  setClock('2026-12-31 17:00')
  await january(customerList, { id, isSubmit: false })
  expect(await toCorrect()).toHaveLength(1) // a draft isn't submitted yet
  await january(customerList, { id })
  expect(await toCorrect()).toEqual([])
})

test('a customer who is handed on is cancelled; managers only read, and colleagues not even that', async () => {
  const { id, customerList } = await december()
  handOn(customerList[0])
  expect(await person(cast.provinceManager)(visitPlanDetail, { id })).toMatchObject({
    canSubmit: false,
    customerCount: 2,
    canceledList: [{ customerId: customerList[0].customerId }],
  })
  await refused(person(cast.secondSalesperson)(visitPlanDetail, { id }), 404)
})

test("the heads who are asked about a colleague's plan can open it", async () => {
  const [first] = (await december()).customerList
  const { memberId } = cast.branchHead
  makeResponsible(salesMarket, customerWith(salesMarket, first.customerId), memberId)
  await person(cast.branchHead)(visitPlanSave, {
    id: null,
    visitMonth: '2027-01',
    marketShare: 30,
    isSubmit: true,
    customerList: [first],
  })
  const { id } = planOf(salesPlans, memberId, '2027-01')!
  expect(await person(cast.northBranchHead)(visitPlanDetail, { id })).toMatchObject({ id, canSubmit: false })
})

test('a change waits in the manager’s to-dos, passes over a row handed on meanwhile, and a replacement is a new row', async () => {
  const { id, customerList, dtos } = await december()
  const [first, second, third] = customerList
  handOn(second)
  const changeLogReq = { changeType: '2', changeReason: '2', noNeedReason: '项目取消' }
  await change([{ ...first, customerId: dtos[0].customerId, optType: '2', changeLogReq }, second, third])
  const waiting = () => todosOf(person(cast.provinceManager), '拜访计划变更')
  expect(await waiting()).toMatchObject([
    { appUrl: `/marketing/crm/visit/monthPlan/detail/index?pageType=details&id=${id}` },
  ])
  decideApproval('拜访计划变更')
  expect(await waiting()).toEqual([])
  const { rows } = planIn('2026-12')
  expect(rows.map(row => row.customerId)).toEqual([dtos[0].customerId, third.customerId])
  expect(rows[0].id).not.toBe(first.id)
})

test('a change of a row whose customer has gone to a colleague meanwhile says so', async () => {
  const [first, ...others] = (await december()).customerList
  handOn(first)
  const changeLogReq = { changeType: '3', changeReason: '4', otherReason: '运量上涨' }
  const { customerId, customerName } = first
  expect(await change([{ ...first, optType: '2', changeLogReq }, ...others])).toEqual({
    code: 2,
    canNotSubmitCustomerList: [{ customerId, customerName }],
  })
})

const newPlans = [
  ['draft', false],
  ['submitted plan', true],
] as const

test.each(newPlans)('a %s lets a customer go who is handed on', async (_, isSubmit) => {
  const [first, second] = (await december()).customerList
  await january([first, second], { isSubmit })
  handOn(second)
  const { rows, canceled } = planIn('2027-01')
  expect([rows, canceled]).toMatchObject([
    [{ customerId: first.customerId }],
    [{ customerId: second.customerId }],
  ])
})

test.each(newPlans)(
  'a %s with a customer who has gone to another branch is refused, and told who that is',
  async (_, isSubmit) => {
    const [first, second] = (await december()).customerList
    const { customerId, customerName } = second
    makeResponsible(salesMarket, customerWith(salesMarket, customerId), cast.northSalesperson.memberId)
    expect(await january([first, second], { isSubmit })).toEqual({
      code: 2,
      canNotSubmitCustomerList: [{ customerId, customerName }],
    })
    expect(planIn('2027-01')).toBeUndefined()
  },
)

test('the rows of two customers who have become one have the trucks of both, and the log says so', async () => {
  const { id, customerList } = await december()
  const [first, second, third] = customerList
  await january([first, second], { isSubmit: false })
  const trucks = () => sumBy(planIn('2026-12').rows, row => Number(row.goal))
  const before = trucks()
  keyCustomers.insert({ rowId: Number(first.id), type: important })
  keyCustomers.insert({ rowId: Number(second.id), type: key })
  mergeInto(salesMarket, Number(first.customerId), customerWith(salesMarket, second.customerId))

  expect(trucks()).toBe(before)
  expect(planIn('2026-12').rows.map(row => row.customerId)).toEqual([first.customerId, third.customerId])
  expect(keyCustomers.all(one => [first.id, second.id].includes(one.rowId))).toMatchObject([
    { rowId: first.id, type: key },
  ])
  const { list } = await chen(getChangeLogList, { visitPlanId: id, pageNum: 1, pageSize: 80 })
  expect(list[0].otherReason).toContain(`${second.customerName}已合并到${first.customerName}`)

  // A page that was opened before the merge still has both.
  const draft = planIn('2027-01')
  expect(await january([first, second], { id: draft.id })).toEqual({ code: 1 })
  expect(planIn('2027-01').rows).toMatchObject([{ goal: Number(first.goal) + Number(second.goal) }])
})

test('two customers who become one are still to be looked after, also where one had gone to a colleague for a while', async () => {
  const [{ customerId: kept }, { customerId: returned }] = planIn('2026-12').rows
  const month = { visitMonth: '2026-12', planVisitCount: 2 }
  for (const customerId of [kept, returned]) await chen(saveCustomerRelationship, { ...month, customerId })
  for (const { memberId } of [cast.northSalesperson, cast.salesperson])
    makeResponsible(salesMarket, customerWith(salesMarket, returned), memberId)
  mergeInto(salesMarket, returned, customerWith(salesMarket, kept))
  const { dtos, cancelDtos } = await december()
  expect(dtos!.filter(one => one.customerId === returned)).toHaveLength(1)
  expect(cancelDtos).toEqual([])
})

test('the head of a branch without provinces chooses among all that his people plan', async () => {
  const head = person(salesCast.keyAccountsHead)
  const [type, month, page] = [key, '202612', { pageNum: 1, pageSize: 100 }] as const
  const offered = async () =>
    (await head(getRecommendCustomerList, { type, buyMonth: month, ...page })).list.map(one => one.id)
  const chosen = async () =>
    (await head(getKeyCustomerList, { type, buyMonth: month, ...page })).list.map(one => one.id)
  const [id, ...others] = await offered()
  expect(await head(getCompanySum, { buyMonth: month })).toMatchObject({
    processedProvinceAreaCount: 1,
    importantCustomerCount: 1 + others.length,
    unProcessedProvinceAreaCount: 0,
  })
  await head(postRecommendCustomer, { type, month, recommendImportCustomerIds: [id] })
  expect([await offered(), await chosen()]).toEqual([expect.not.arrayContaining([id]), [id]])
  await head(removeKeyCustomer, { type, id })
  expect([await offered(), await chosen()]).toEqual([expect.arrayContaining([id]), []])
})

test('a province keeps a customer whom its branch has chosen until that lets him go', async () => {
  const [zhou, wang] = [cast.provinceManager, cast.branchHead].map(person)
  const [month, { id }] = ['202612', planIn('2026-12').rows[0]]
  await zhou(postRecommendCustomer, { type: important, month, visitPlanCustomerIdList: [id] })
  await wang(postRecommendCustomer, { type: key, month, recommendImportCustomerIds: [id] })
  await refused(
    zhou(removeKeyCustomer, { type: important, id }),
    '该客户已是分公司的关键客户，请先联系分公司移除',
  )
  await wang(removeKeyCustomer, { type: key, id })
  await zhou(removeKeyCustomer, { type: important, id })
})

test('of the key customers, only those of the best grade count as diamonds', async () => {
  const { id, rows } = planIn('2026-12')
  const levels = ['AS', 'AB', 'PS']
  salesPlans.plans.update(id, {
    rows: levels.map((typeLevelName, nth) => ({ ...rows[nth], typeLevelName, buyNum: 1 + nth })),
  })
  for (const row of rows.slice(0, 3)) keyCustomers.insert({ rowId: row.id, type: important })
  const { importantCustomerSum, buyNumCustomerSum } = await person(cast.provinceManager)(getKeyCustomerList, {
    type: important,
    buyMonth: '202612',
    pageNum: 1,
    pageSize: 10,
  })
  expect([importantCustomerSum, buyNumCustomerSum]).toEqual([
    { totalCount: 3, alevelCount: 1, vlevelCount: 0, plevelCount: 1 },
    { totalCount: 6, alevelCount: 1, vlevelCount: 0, plevelCount: 3 },
  ])
})

test('a customer is cared for once a month', async () => {
  const [{ id, customerId }] = (await december()).dtos
  await chen(saveCustomerRelationship, { customerId, visitMonth: '2026-12', planVisitCount: 5 })
  expect((await december()).dtos).toMatchObject([{ id, planVisitCount: 5 }])
})

test('customer care shows in a plan that is not saved yet, and stands still during its approval', async () => {
  const { dtos, customerList } = await december()
  const care = { customerId: dtos[0].customerId, visitMonth: '2027-01', planVisitCount: 2 }
  const { id } = await chen(saveCustomerRelationship, care)
  const begun = await chen(salesPlanApi.getLastMonthCustomerNew, { visitMonth: '2026-12' })
  expect(begun.dtos).toMatchObject([{ id }])

  await january(customerList)
  const waiting = { message: '拜访计划正在审批中，不能修改' }
  await expect(chen(saveCustomerRelationship, care)).rejects.toMatchObject(waiting)
  await expect(chen(salesPlanApi.deleteCustomerRelationship, { id: id! })).rejects.toMatchObject(waiting)
})

test('a review is saved whole or not at all, and files nothing twice', async () => {
  const visitPlanId = planIn('2026-12').id
  const review = await chen(visitPlanReplayDetail, { visitPlanId })
  const [lost, ...rolled] = review.targetNoOrderCustomerList
  Object.assign(lost, { noOrderCode: '1', closeReasonCode: '3', lostOrderReq: demoLostOrders()[1] })
  for (const row of rolled)
    Object.assign(row, {
      noOrderCode: '2',
      needChangeCode: '2',
      rollMonth: '2027-01',
      rollReason: '预算延后',
    })
  for (const row of review.haveOrderCustomerList) row.repurchaseMonth = ''
  const save = () =>
    chen(visitPlanReplaySave, { ...review, visitPlanId, addToNextMonth: 1, nonTargetVisitReason: '顺路' })
  const before = lostOrders.all().length
  const explain = (visitReason: string) => {
    for (const row of review.nonTargetVisitCustomerList) row.visitReason = visitReason
    return save()
  }
  for (const reason of ['', '顺'.repeat(201)]) await refused(explain(reason), '请输入理由（2-200字）')
  expect(lostOrders.all()).toHaveLength(before)
  await explain('顺路')
  await save()
  expect(lostOrders.all()).toHaveLength(before + 1)
  const { rows } = planIn('2027-01')
  expect(rows.map(row => row.customerId)).toEqual(rolled.map(row => row.customerId))
  const [truck] = rows[0].intentionList!
  expect([truck.week, truck.day]).toEqual([3, undefined])

  const filed = async () => {
    const { targetNoOrderCustomerList } = await chen(visitPlanReplayDetail, { visitPlanId })
    return targetNoOrderCustomerList.flatMap(one => one.lostOrderId ?? [])
  }
  const [id] = await filed()
  decideApproval(`丢单报备：${lost.name}`, 'reject')
  await chen(deleteLostOrder, { id })
  expect(await filed()).toEqual([])
})

test('a review that is corrected adds to the next plan, and leaves what stands there', async () => {
  const visitPlanId = planIn('2026-12').id
  const read = () => chen(visitPlanReplayDetail, { visitPlanId })
  const review = await read()
  const [first, second, ...others] = review.targetNoOrderCustomerList
  const closed = { noOrderCode: '1', needChangeCode: '1', closeReasonCode: '2' }
  const rolled = { noOrderCode: '2', needChangeCode: '2', rollMonth: '2027-01', rollReason: '预算延后' }
  for (const row of [second, ...others]) Object.assign(row, closed)
  for (const row of review.haveOrderCustomerList) row.repurchaseMonth = ''
  for (const row of review.nonTargetVisitCustomerList) row.visitReason = '顺路'
  for (const row of [first, second]) {
    Object.assign(row, rolled)
    await chen(visitPlanReplaySave, {
      ...review,
      visitPlanId,
      addToNextMonth: 1,
      nonTargetVisitReason: '顺路',
    })
  }
  const wanted = [first.customerId, second.customerId]
  expect(planIn('2027-01').rows.map(row => row.customerId)).toEqual(wanted)
  const saved = (await read()).targetNoOrderCustomerList.filter(row => row.rollMonth)
  expect(saved.map(row => row.customerId)).toEqual(wanted)
})

test('the review of a month begins among the latest to-dos', async () => {
  const list = await todosOf(chen, '复盘')
  expect(list[0].submitTime).toMatch(/^2026-12-25/)
})

test('whoever buys again comes into the next plan with all that the last one knew, but without its trucks', async () => {
  const { id: visitPlanId, rows } = planIn('2026-12')
  const read = () => chen(visitPlanReplayDetail, { visitPlanId })
  const [{ customerId }] = (await read()).haveOrderCustomerList
  salesPlans.plans.update(visitPlanId, { rows: [...rows, { ...rows[0], id: newId(), customerId }] })
  const review = await read()
  for (const row of review.targetNoOrderCustomerList)
    Object.assign(row, { noOrderCode: '1', needChangeCode: '1', closeReasonCode: '2' })
  for (const row of review.haveOrderCustomerList) row.repurchaseMonth = '2027-01'
  for (const row of review.nonTargetVisitCustomerList) row.visitReason = '顺路'
  await chen(visitPlanReplaySave, { ...review, visitPlanId, addToNextMonth: 1, nonTargetVisitReason: '顺路' })
  const { sceneType, transportScale, onewayMileage } = rows[0]
  expect(planIn('2027-01').rows.find(row => row.customerId === customerId)).toMatchObject({
    sceneType,
    transportScale,
    onewayMileage,
    goal: 0,
    buyNum: 0,
    intentionList: [],
  })

  const { id, customerList } = await chen(visitPlanDetail, { id: planIn('2027-01').id })
  expect(await january(customerList, { id, isSubmit: false })).toEqual({ code: 1 })
  await refused(january(customerList, { id }), `请选择${customerList[0].customerName}的需求车型`)
})

test('an association holds the trucks of its report, and cannot be sent twice', async () => {
  const period = { lostTimeStartStr: '2026-11-01', lostTimeEndStr: '2026-12-31', pageNum: 1, pageSize: 10 }
  const [{ id, beidouId, enterDate, total }] = (await chen(getLostOrderBdList, { ...period, related: '0' }))
    .list
  const [report, small] = await chen(getLostOrderBdCandidates, { enterDate })
  const { quantity } = lostOrders.get(report.id)!
  await chen(saveLostOrder2, { ...report, quantity: Number(quantity) - Number(report.quantity) })
  const relate = (lostId: number) =>
    chen(relateLostOrderAudit, { id, beidouId, lostId, reason: '同一集团下的两家车队', attachments: [] })
  await refused(relate(small.id), '该丢单报备的可关联数量不足')
  await relate(report.id)
  await refused(relate(report.id), '该数据已在审批中或已处理')
  decideApproval('北斗丢单关联')
  expect((await chen(getLostOrderBdCandidates, { enterDate }))[0].quantity).toBe(
    Number(report.quantity) - total,
  )
  expect(() => decideApproval('丢单变更')).toThrow(/已关联\d+台北斗数据/)
  decideApproval('丢单变更', 'reject')
  await refused(chen(saveLostOrder2, { ...report, quantity: total - 1 }), /已关联\d+台北斗数据/)
})

test('targets are checked, and changed twice a month', async () => {
  const [{ id, customerId, sonCustomerList }] = (await chen(visitTargetList, { targetTime: '2026-12' }))
    .dataList!
  const modify = (carNum: number, sonCustomerId = sonCustomerList.map(one => one.customerId)) =>
    chen(visitTargetModify, { id: id!, customerId, carNum, sonCustomerId })
  await refused(modify(-1), '目标台数应为不小于0的整数')
  await refused(modify(1, ['']), '请选择车队客户')
  await modify(1)
  await modify(1) // changes nothing
  await modify(1, sonCustomerList.map(one => one.customerId).toReversed()) // nor does this
  await modify(2)
  await refused(modify(3), '变更次数已用完，只能新增目标客户')
  const [past] = (await chen(visitTargetList, { targetTime: '2026-11' })).dataList!
  await refused(chen(visitTargetDel, { id: past.id! }), '不能修改已过去月份的目标')
})

test("monthly targets count no customer who isn't the seller's any more", async () => {
  const targets = async () => (await chen(visitTargetList, { targetTime: '2026-12' })).dataList!
  await december() // this uses the same demo customers, so it comes before they are handed on
  const [{ id, customerId, sonCustomerList }] = await targets()
  handOn(sonCustomerList[0] as PlanCustomer)
  expect((await targets())[0].sonCustomerList).toEqual(sonCustomerList.slice(1))
  const asLoaded = { id: id!, customerId, sonCustomerId: sonCustomerList.map(one => one.customerId) }
  const reason = `${sonCustomerList[0].customerName}已不由您负责，请更换或移除`
  await refused(chen(visitTargetModify, { ...asLoaded, carNum: 5 }), reason)
  handOn({ customerId, customerName: '' })
  expect(await targets()).toEqual([])
})

const attachments = [{ url: demoPhoto('现场') }]

test.each([
  [
    ['07:59', '17:31'],
    [0, 0],
  ],
  [
    ['08:01', '12:00', '17:29'],
    [1, 0, 1],
  ],
])('clock-ins at %j are judged %j', async (times, statuses) => {
  const place = {
    province: '33',
    city: '',
    area: '',
    address: '',
    fullAddress: '',
    longitude: 120,
    latitude: 30,
  }
  for (const time of times) {
    setClock(`2026-12-26 ${time}`)
    const clockIn = { ...place, attachments: [{ url: demoPhoto(time) }] }
    await chen(clockItem, clockIn)
    await chen(clockItem, { ...clockIn, latitude: 30.0001 }) // sent again after a lost answer, from some metres away
  }
  const judged = async () => (await chen(clockItemDetail, { clockTime: '2026-12-26' })).map(one => one.status)
  expect((await judged()).at(-1)).toBe(0) // until the day is over, nobody has left early
  setClock('2026-12-27 08:00')
  expect(await judged()).toEqual(statuses)
})

test('a log stays within its day', async () => {
  const log = {
    dateBegin: '2026-12-25 22:00:00',
    dateEnd: '2026-12-26 01:00:00',
    workType: '1',
    content: '交车',
    attachments,
  }
  await refused(chen(addWorkLog, log), '日志不能跨天')
})
