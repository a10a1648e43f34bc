import { omit, uniqBy, without } from 'es-toolkit'
import { expect, test } from 'vitest'
import { closeOrder } from '@/api/digitalMarketing/hotline'
import { batchAllocation } from '@/api/digitalMarketing/leads'
import { hotlineChannel } from '@/api/digitalMarketing/options'
import { storeAgentList, storeTodos } from '@/api/digitalMarketing/pending'
import { saveRevisit } from '@/api/digitalMarketing/revisits'
import { salesBook } from '@/api/marketing/crm'
import { queryAssitDetail, updateAssit } from '@/api/marketing/dailyWork'
import { beidouStatuses, transferBdAudit } from '@/api/marketing/lostOrders'
import { salesPlanApi } from '@/api/marketing/monthPlans'
import { salesTodoApi, salesVisitApi } from '@/api/marketing/visits'
import { myTodoList } from '@/api/office/myTodo'
import {
  borrowOrderDetail,
  orderStatus,
  saveOrEditReturnOrder,
  submitReturnOrder,
  withdrawBorrowOrder,
} from '@/api/serviceStation/borrowOrder'
import { submitDispatch, submitElectircProblems } from '@/api/serviceStation/checkOrder'
import { qryAuditRecordNew, tenantBook } from '@/api/tenantMarketing/crm'
import { coldVisits, receptions } from '@/api/tenantMarketing/encounters'
import { saveReturnBusiOrder, terminalReturnOrderDetail } from '@/api/serviceStation/terminalSales'
import { addTask, updateTask } from '@/api/task'
import { getInventorySubTaskDetail, submitInventorySubTask } from '@/api/toolManagement/inventory'
import {
  abandonScrapOrder,
  confirmCompensationOrder,
  createAndSubmitHandoverOrder,
  submitScrapOrder,
} from '@/api/toolManagement/orders'
import { getToolInstanceListMe } from '@/api/toolManagement/tools'
import { createVisitTask, getVisitDetail, goVisit, taskStatus } from '@/api/serviceStation/visitPlan'
import { todoStatuses, todoTypes } from '@/api/visits'
import {
  contactStates,
  exclusiveServiceDetail,
  postExclusiveServiceUpdateState,
} from '@/api/svcdesk/exclusive'
import {
  appealList,
  applyClose,
  assistList,
  getIssueDetails,
  issueStates,
  putAppealDetails,
} from '@/api/svcdesk/workOrders'
import { inDays, setClock } from '@server/core/clock'
import { currentStep, newApproval, openTasks, type Operation } from './core/approvalFlow'
import { approvalWith, decide, waitingApprovals } from './core/approvals'
import { at, cast, orgs, type Actor } from './core/cast'
import { seedAll } from './core/database'
import { demoPhoto } from './core/files'
import { members } from './core/people'
import { callingDay, stateOf } from './digitalMarketing/lead'
import { leads } from './digitalMarketing/records'
import { beidouRecords } from '@server/marketing/lostOrders/beidou'
import { salesCast } from './marketing/cast'
import { customerWith } from './marketing/customerBook/customers'
import { makeResponsible } from './marketing/customerBook/rights'
import { isOpenLead, regionalLeads } from '@server/marketing/leads/leads'
import { salesMarket } from './marketing/salesCustomers'
import { salesUnits } from './marketing/salesOrganisation'
import { salesPlans } from './marketing/salesPlans'
import { salesVisits } from './marketing/salesVisits'
import { bodies, photoRequest } from './marketing/truckBodies/records'
import { isCompleted } from './marketing/visits/visits'
import { creditPhoneOf } from './office/wallet'
import { askToBorrow, returnOrders } from './serviceStation/borrowOrder'
import { demoBorrowId } from './serviceStation/borrowOrder/cast'
import { visitTasks } from './serviceStation/myVisit'
import { demoCheckId } from './serviceStation/checkOrder/cast'
import { checks } from './serviceStation/checkOrder/records'
import { materials } from './serviceStation/catalogue'
import { demoSaleId } from './serviceStation/terminalSales/cast'
import { returns } from './serviceStation/terminalSales/returns'
import { askForApproval, sales } from './serviceStation/terminalSales/sales'
import { compensations, scraps, subTasks, tools } from './serviceStation/toolManagement/records'
import { plans } from './serviceStation/visitPlan'
import { engineersOf } from './stations/stations'
import { serviceRecords } from './svcdesk/contacts'
import { appeals, workOrders } from './svcdesk/workOrders'
import { tasks } from './task/records'
import { bodyWith } from './task/testing'
import { tenantCast } from './tenantMarketing/cast'
import { tenantMarket } from './tenantMarketing/customers'
import { person, refused } from './testing'

function leaves({ memberId }: Pick<Actor, 'memberId'>) {
  seedAll()
  members.update(memberId, { workStatus: false })
}

test.each([
  ['his province', cast.salesperson, cast.provinceManager, [cast.branchHead]],
  ['one of two branches', salesCast.guangdongManager, salesCast.southBranchHead, [salesCast.twoBranchesHead]],
])('when the manager of %s has left, others decide', async (_, applicant, manager, deciders) => {
  leaves(manager)
  const { id: customerId } = salesMarket.customers.find(
    one => one.accountId === cast.jiangsuSalesperson.memberId,
  )!
  await person(applicant)(salesBook.submitCustomerApplyChargeAudit, {
    toAssignCustomers: [{ customerId, name: '' }],
    applyType: 'charge',
  })
  expect(waitingApprovals()[0].steps[1].tasks.map(one => one.memberId)).toEqual(
    deciders.map(one => one.memberId),
  )
})

test.each([
  ['repairs', '工单派工', cast.engineer, cast.stationManager],
  ['checks of trucks', '检查单', cast.serviceAdvisor, cast.stationManager],
  ['wishes for parts', '配件意向单', cast.engineer, cast.stationManager],
  ['return visits', '首次回访', cast.salesperson, cast.provinceManager],
  ['calls to truck owners', '专属回访', cast.serviceAdvisor, cast.stationManager],
  ["truck owners' requests", '专属服务', cast.serviceAdvisor, cast.stationManager],
  ['visits to fleets', '拜访任务', cast.serviceAdvisor, cast.stationManager],
  ['truck bodies', '上装管理', cast.serviceAdvisor, cast.stationManager],
  ["rivals' trucks", '北斗丢单', cast.salesperson, cast.provinceManager],
  ['complaints of customers', '拜访待办', cast.salesperson, cast.provinceManager],
  ['complaints of tenants', '拜访待办', tenantCast.officer, tenantCast.manager],
  ['solved problems', '客服工单', cast.salesperson, cast.feedbackClerk],
  ["station's orders", '工单派工', cast.stationManager, cast.supervisor],
  ["small station's orders", '工单派工', at(cast.stationManager, orgs.socialStation), cast.socialEngineer],
])('his %s wait for his manager, or whoever does his work', async (_, kind, leaver, manager) => {
  const waiting = async () => {
    const query = { queryType: 'MY_PENDING', condition: '', pageNum: 1, pageSize: 999 } as const
    const { list } = await person(manager)(myTodoList, query)
    return list.filter(one => one.bizTypeDesc === kind).length
  }
  seedAll()
  const before = await waiting()
  leaves(leaver)
  expect(await waiting()).toBeGreaterThan(before)
})

test('a check that he has begun is given to a colleague, who goes on with it', async () => {
  const wu = person(cast.stationManager)
  const id = demoCheckId('charging')
  const dispatch = () =>
    wu(submitDispatch, { id, type: 0, examiner: '', examinerTel: cast.stationManager.phone })
  await refused(dispatch(), '该检查单当前不能派工')
  leaves(cast.serviceAdvisor)
  await dispatch()
  const { issueRecords, otherRecords } = checks.get(id)!
  const findings = [...issueRecords, ...otherRecords].map(item => ({
    ...item,
    qualified: 1,
    issuePhotos: ['a.png'],
  }))
  await wu(submitElectircProblems, { id, remark: '', issueRecords: findings })
})

test.each([
  ['the head of his station', cast.engineer, () => cast.stationManager.memberId, '外出申请'],
  ['the other engineers', cast.engineer, () => engineersOf(cast.engineer.orgId)[1].id, '工具报废单'],
  ['his manager, who signs for trucks', cast.salesperson, () => cast.provinceManager.memberId, '车辆签收单'],
  ['his manager, who takes guests', cast.salesperson, () => cast.provinceManager.memberId, '回司考察申请'],
  ['his manager, who knows his rivals', cast.salesperson, () => cast.provinceManager.memberId, '的丢单'],
])('what he had asked for and is refused waits for %s', async (_, leaver, successor, title) => {
  seedAll()
  const waiting = async () => {
    const query = { queryType: 'MY_PENDING', condition: '被驳回', pageNum: 1, pageSize: 999 } as const
    const { list } = await person({ memberId: successor() })(myTodoList, query)
    return list.map(one => one.title).join()
  }
  const asked = waitingApprovals().filter(one => one.applicantId === leaver.memberId)
  for (const one of asked) decide(one.id, openTasks(one)[0].account, 'reject')
  expect(await waiting()).not.toContain(title)
  leaves(leaver)
  expect(await waiting()).toContain(title)
})

test('a refused scrap order of his is sent again and ended by another engineer, who hears the outcome', async () => {
  seedAll()
  const other = person({ memberId: engineersOf(cast.engineer.orgId)[1].id })
  const order = scraps.find(one => one.keeperId === cast.engineer.memberId && one.status === 'IN_REVIEW')!
  decide(order.approvalId, openTasks(approvalWith(order.approvalId))[0].account, 'reject')
  await refused(other(abandonScrapOrder, { id: order.id }), '报废单不存在')
  leaves(cast.engineer)
  await other(submitScrapOrder, { id: order.id })
  const request = approvalWith(scraps.get(order.id)!.approvalId)
  expect(request.applicantId).toBe(other.member.id)
  decide(request.id, openTasks(request)[0].account, 'reject')
  await other(abandonScrapOrder, { id: order.id })
  expect(scraps.get(order.id)!.status).toBe('ABANDONED')
})

test.each([
  ['his manager', cast.provinceManager, []],
  [
    'the head of another branch, where his has nobody,',
    cast.northBranchHead,
    [cast.provinceManager, cast.branchHead],
  ],
])(
  '%s calls the customers who had called the hotline, and leaves the summary to the second salesman',
  async (_, manager, missing) => {
    const ask = person(manager)
    const waiting = async () => {
      const query = { queryType: 'MY_PENDING', condition: '联系客户', pageNum: 1, pageSize: 99 } as const
      return (await ask(myTodoList, query)).list.flatMap(
        one => one.appUrl?.match(/detail.*id=(\d+)/)?.[1] ?? [],
      )
    }
    expect(await waiting()).toEqual([])
    for (const leaver of [cast.salesperson, ...missing]) leaves(leaver)
    const [id, ...others] = await waiting()
    const visitId = Number(id)
    const { intervieweePhone, customerId } = salesVisits.visits.get(visitId)!
    const order = () => ask(queryAssitDetail, { id: visitId })
    expect(await order()).toMatchObject({ intervieweePhone, canEdit: true, assists: false })
    await refused(ask(updateAssit, { id: visitId, assistVisitedRemark: '已回电' }), '协助工单不存在')
    await ask(salesVisitApi.recordCall, { visitId, contractTime: '' })
    expect(await waiting()).toEqual(others)
    expect(await order()).toMatchObject({ responsedPosition: 1, interviewerName: ask.member.name })

    // The visit itself still waits for whoever gets the customer.
    const { memberId } = cast.secondSalesperson
    makeResponsible(salesMarket, customerWith(salesMarket, customerId), memberId)
    expect(salesVisits.visits.get(visitId)).toMatchObject({ memberId })
  },
)

test('photos of truck bodies are examined by a colleague of the clerk who did so', () => {
  leaves(cast.factoryClerk)
  const request = newApproval('上装照片', photoRequest(bodies.all()[0]))
  expect(openTasks(request).map(one => one.memberId)).toContain(cast.salesAssistant.memberId)
})

test('his manager settles the complaint of a customer, and is asked about that himself', async () => {
  const zhou = person(cast.provinceManager)
  const { memberId } = cast.salesperson
  const todo = salesVisits.todos.find(
    one => one.memberId === memberId && one.state === 'open' && one.subType === todoTypes.complaint,
  )!
  const visit = salesVisits.visits.find(one => one.customerId === todo.customerId && isCompleted(one))!
  salesVisits.visits.update(visit.id, { memberId: zhou.member.id })
  const settle = () =>
    zhou(salesTodoApi.visitPendingSubmit, {
      id: todo.id,
      visitId: visit.id,
      summary: '已解决',
      improveNeedDays: 3,
    })
  await refused(settle(), '待办不存在')
  leaves(cast.salesperson)
  await settle()
  expect(waitingApprovals()[0]).toMatchObject({ applicantId: zhou.member.id, kind: '销售拜访待办' })
})

test('once all who gave a task have left, whoever answers for it decides, and names others', async () => {
  const lin = person(cast.serviceAdvisor)
  const wu = person(cast.stationManager).member
  const body = bodyWith({ missionLeader: wu, supervisor: wu, mainOwner: lin.member }, { projectName: '盘点' })
  await person(cast.stationManager)(addTask, body)
  const { id: projectId } = tasks.only({ projectName: '盘点' })
  const edit = () => lin(updateTask, { ...body, projectId })
  await refused(edit(), '只有任务的创建人、下达人和督办人可以编辑')
  leaves(cast.stationManager)
  await edit()
})

test('once all who carry a task out have left, it waits for whoever sees to it', async () => {
  const tasksOf = async (condition: string) => {
    const query = { queryType: 'MY_PENDING', condition, pageNum: 1, pageSize: 9 } as const
    return (await person(cast.supervisor)(myTodoList, query)).list.map(one => one.bizTypeDesc)
  }
  leaves(cast.serviceAdvisor)
  leaves(cast.engineer)
  expect(await tasksOf('冬季用车提醒推送')).toEqual([])
  leaves(cast.secondEngineer)
  expect(await tasksOf('冬季用车提醒推送')).toEqual(['任务'])
})

test('his manager answers the requests of his truck owners', async () => {
  const wu = person(cast.stationManager)
  const { id } = serviceRecords.find(one => one.memberId === cast.serviceAdvisor.memberId)!
  const answer = () => wu(postExclusiveServiceUpdateState, { id, state: contactStates.done })
  await refused(answer(), '专属服务单不存在')
  leaves(cast.serviceAdvisor)
  await answer()
  expect(serviceRecords.get(id)!.state).toBe(contactStates.done)
})

test('whoever asks about an order of his is told who goes on with it', async () => {
  const wu = person(cast.stationManager)
  const { id: thirdBizId } = serviceRecords.find(one => one.memberId === cast.stationManager.memberId)!
  const { id } = workOrders.find(one => one.handlerId === cast.serviceAdvisor.memberId)!
  workOrders.update(id, { thirdBizType: 'EXCLUSIVE_ISSUE', thirdBizId, creatorId: wu.member.id })
  async function handlers() {
    const { issueList } = await wu(exclusiveServiceDetail, { id: thirdBizId })
    return [...issueList, await wu(getIssueDetails, { id })].map(one => one.currentOperatorName)
  }
  expect(await handlers()).toEqual([cast.serviceAdvisor.name, cast.serviceAdvisor.name])
  leaves(cast.serviceAdvisor)
  expect(await handlers()).toEqual([cast.supervisor.name, cast.supervisor.name])
})

test('an order that the service system has handed to him is back with its handler', async () => {
  const { id, handlerId } = workOrders.find(one => one.transfer?.receiverId === cast.serviceAdvisor.memberId)!
  expect(handlerId).toBe(cast.stationManager.memberId)
  const close = () => person(cast.stationManager)(applyClose, { id, unanimousStatus: 1 })
  await refused(close(), '该工单正在转办中')
  leaves(cast.serviceAdvisor)
  await close()
})

test.each([
  ['truck body', '上装申请被驳回', cast.serviceAdvisor, '行政专员', cast.stationManager],
  ['scrap order', '工具报废单', cast.engineer, '服务经理', cast.secondEngineer],
  ['count of tools', '工具盘点表被驳回', cast.engineer, '服务经理', cast.secondEngineer],
])(
  'his refused %s waits for a colleague as soon as his new position keeps him from it',
  async (_, title, mover, position, colleague) => {
    const waiting = async (who: Actor) => {
      const query = { queryType: 'MY_PENDING', condition: title, pageNum: 1, pageSize: 9 } as const
      return (await person(who)(myTodoList, query)).list.length
    }
    expect([await waiting(mover), await waiting(colleague)]).toEqual([1, 0])
    members.update(mover.memberId, { position })
    expect([await waiting(mover), await waiting(colleague)]).toEqual([0, 1])
  },
)

test('the tools of an engineer who now runs his station are handed over by his colleagues', async () => {
  const zheng = person(cast.secondEngineer)
  const kept = async () => {
    const { list } = await zheng(getToolInstanceListMe, { status: 'IN_USE', pageNum: 1, pageSize: 99 })
    return list.filter(one => one.currentKeeper === cast.engineer.name).length
  }
  expect(await kept()).toBe(0)
  members.update(cast.engineer.memberId, { position: '服务经理' })
  expect(await kept()).toBeGreaterThan(0)
})

test("the code for a payment on credit goes to the head of his station, once its wallet's administrator has left", () => {
  const phone = () => creditPhoneOf(orgs.dealer.id)
  expect(phone()).toBe(cast.serviceAdvisor.phone)
  leaves(cast.serviceAdvisor)
  expect(phone()).toBe(cast.stationManager.phone)
})

test("the general manager decides what the last manager of one of the maker's companies asks for", async () => {
  leaves(tenantCast.manager)
  const { id: customerId } = tenantMarket.customers.find(
    one => one.accountId === tenantCast.colleague.memberId,
  )!
  await person(tenantCast.director)(tenantBook.submitCustomerApplyChargeAudit, {
    toAssignCustomers: [{ customerId, name: '' }],
    applyType: 'charge',
    applyReason: '老客户',
  })
  const [request] = waitingApprovals()
  expect(openTasks(request).map(one => one.memberId)).toEqual([salesCast.administrator.memberId])
  const query = { month: request.createTime.slice(0, 7), busiBillTypes: [3], pageNum: 1, pageSize: 99 }
  const { list } = await person(salesCast.administrator)(qryAuditRecordNew, query)
  expect(list.map(one => one.instanceTitle)).toEqual([request.title])
})

test('where nobody else is left, the general manager decides, and without him a request is refused', async () => {
  for (const one of [tenantCast.manager, tenantCast.director, salesCast.administrator]) leaves(one)
  const { id: customerId } = tenantMarket.customers.find(
    one => one.accountId === tenantCast.colleague.memberId,
  )!
  const ask = () =>
    person(tenantCast.officer)(tenantBook.submitCustomerApplyChargeAudit, {
      toAssignCustomers: [{ customerId, name: '' }],
      applyType: 'charge',
      applyReason: '老客户',
    })
  await refused(ask(), /^找不到审批人/)
  const { memberId } = salesCast.administrator
  members.update(memberId, { workStatus: true })
  await ask()
  expect(openTasks(waitingApprovals()[0]).map(one => one.memberId)).toEqual([memberId])
})

test('what waits for somebody who has left is decided by whoever has taken over, whatever it is about', () => {
  seedAll()
  for (const { id, kind } of uniqBy(waitingApprovals(), one => one.kind)) {
    const former = openTasks(approvalWith(id)).map(one => members.get(one.memberId)!)
    const hired = former.map(({ id, ...one }) => members.insert({ ...one, domainAccount: `new${id}` }))
    for (const one of former) members.update(one.id, { workStatus: false })
    const [{ account, memberId, name }] = openTasks(approvalWith(id))
    expect([kind, members.get(memberId)!.workStatus]).toEqual([kind, true])
    expect(decide(id, account, 'reject', { comment: '材料不全' }).log.at(-1)).toMatchObject({ name })
    for (const one of former) members.update(one.id, { workStatus: true })
    for (const one of hired) members.remove(one.id)
  }
})

test.each([
  ['a sale waits for the general manager, not for her colleagues', '终端销售审批', salesCast.administrator],
  ['tools that he was to receive go back to headquarters', '工具交接单', cast.headquarters],
])('%s', (_, kind, decider) => {
  seedAll()
  const { id } = waitingApprovals().find(one => one.kind === kind)!
  const [former] = openTasks(approvalWith(id))
  leaves(former)
  expect(openTasks(approvalWith(id)).map(one => one.memberId)).toEqual([decider.memberId])
})

test('where all who could decide have left, one who is hired does', () => {
  seedAll()
  const { id } = waitingApprovals().find(one => openTasks(one).length > 1)!
  const former = openTasks(approvalWith(id))
  members.insert({ ...omit(members.get(former[0].memberId)!, ['id']), domainAccount: 'hired' })
  former.forEach(leaves)
  const step = () => currentStep(approvalWith(id))?.name
  const before = step()
  decide(id, 'hired', 'completion')
  expect(step()).not.toBe(before)
})

test('a customer whose transfer waits for a manager who has left is transferred by the next one up', async () => {
  const chen = person(cast.salesperson)
  const { id } = await chen(salesBook.addCustomer, { customerCate: 2, name: '转让车队' })
  const transfer = () =>
    chen(salesBook.customerTransfer, {
      id,
      customerName: '转让车队',
      accountId: cast.secondSalesperson.memberId,
      accountName: '',
      transferReason: '区域调整',
    })
  await transfer()
  await expect(transfer()).rejects.toMatchObject({ message: '该客户已有申请在审批中' })
  const [{ id: requestId }] = waitingApprovals()
  leaves(cast.provinceManager)
  decide(requestId, members.get(cast.branchHead.memberId)!.domainAccount, 'completion')
  expect(salesMarket.customers.get(id)!.accountId).toBe(cast.secondSalesperson.memberId)
  expect(waitingApprovals().filter(one => one.title.includes('转让车队'))).toEqual([])
})

test("a plan and a visit's to-do that wait for somebody who has left name whoever decides now", async () => {
  leaves(cast.provinceManager)
  const chen = person(cast.salesperson)
  const { id: auditId } = waitingApprovals().find(one => one.kind === '销售拜访计划')!
  const { auditor } = await chen(
    salesPlanApi.visitPlanDetail,
    salesPlans.plans.find(one => one.auditId === auditId)!,
  )
  const query = { status: todoStatuses.inApproval, pageNum: 1, pageSize: 9 }
  const [todo] = (await chen(salesTodoApi.visitPendingList, query)).list.list
  expect([auditor, todo.currentAuditUserName]).toEqual(Array(2).fill(cast.branchHead.name))
})

test('whoever gets his to-dos finds a hidden phone number only as a whole', async () => {
  leaves(cast.salesperson)
  const found = async (customerName: string) => {
    const query = { status: todoStatuses.unfinished, customerName, pageNum: 1, pageSize: 9 }
    return (await person(cast.provinceManager)(salesTodoApi.visitPendingList, query)).list.list
  }
  const [todo] = await found('')
  const { contactInfos } = salesMarket.customers.find(one => one.name === todo.customerName)!
  const { phone } = contactInfos![0]
  expect(await found(phone)).toContainEqual(todo)
  expect(await found(phone.slice(0, -1))).toEqual([])
})

test('nothing is given to him, though it was asked for before he left', async () => {
  const chen = person(cast.salesperson)
  const receiver = cast.secondSalesperson
  const { id, beidouId } = beidouRecords.find(
    one => one.memberId === cast.salesperson.memberId && one.status === beidouStatuses.open,
  )!
  const customer = await chen(salesBook.addCustomer, { customerCate: 2, name: '转让车队' })
  await chen(salesBook.customerTransfer, {
    id: customer.id,
    customerName: '转让车队',
    accountId: receiver.memberId,
    accountName: '',
    transferReason: '',
  })
  await chen(transferBdAudit, { id, beidouId, accountId: receiver.memberId })
  const requests = waitingApprovals().slice(0, 2)
  leaves(receiver)
  for (const { id } of requests) {
    const decideAs = (operation: Operation) =>
      decide(id, members.get(cast.provinceManager.memberId)!.domainAccount, operation)
    expect(() => decideAs('completion')).toThrow('不在销售组织中')
    decideAs('reject')
  }
  expect(salesMarket.customers.get(customer.id)!.accountId).toBe(cast.salesperson.memberId)
})

test('the manager of their region finds his open leads among his to-dos', async () => {
  const lead = regionalLeads.find(one => one.memberId === cast.salesperson.memberId && isOpenLead(one))!
  const todos = async () => {
    const query = { queryType: 'MY_PENDING' as const, condition: lead.number, pageNum: 1, pageSize: 9 }
    return (await person(cast.provinceManager)(myTodoList, query)).list.map(one => one.bizTypeDesc)
  }
  expect(await todos()).toEqual([])
  leaves(cast.salesperson)
  expect(await todos()).toEqual(['区域线索分配'])
})

test.each([
  ['received at the door', receptions],
  ['visited unannounced', coldVisits],
])('his manager makes a customer of whoever he had %s', async (_, kind) => {
  const fang = person(tenantCast.manager)
  const query = { pageNum: 1, pageSize: 9 }
  expect((await fang(kind.list, query)).list).toEqual([])
  leaves(tenantCast.officer)
  const [met] = (await fang(kind.list, query)).list
  await fang(kind.edit, { ...met, phone: '13705711111' })
  const { id } = await fang(tenantBook.addCustomer, {
    customerCate: 3,
    name: met.name,
    phone: '13705711111',
    [kind.fields.id]: met[kind.fields.id],
  })
  expect(tenantMarket.customers.get(id)!.accountId).toBe(tenantCast.manager.memberId)
})

test('his station gives back the parts that he has borrowed', async () => {
  const borrowId = demoBorrowId('lent', cast.engineer)
  const lin = person(cast.serviceAdvisor)
  const { materialNo } = materials.get(7)!
  const giveBack = () =>
    lin(saveOrEditReturnOrder, {
      borrowId,
      type: '1',
      remark: '',
      busiAttachDTOList: [],
      materialItems: [{ materialNo, quantity: 5, busiAttachDTOList: [] }],
    })
  await expect(giveBack()).rejects.toMatchObject({ message: '只能核销本人的借件单' })
  leaves(cast.engineer)
  expect((await lin(borrowOrderDetail, { id: borrowId })).data.isCreator).toBe(true)
  await lin(submitReturnOrder, { id: (await giveBack()).data })
  await lin(withdrawBorrowOrder, { id: demoBorrowId('waiting', cast.engineer) })
})

test('whoever sends on what he had begun hears the outcome', async () => {
  const lin = person(cast.serviceAdvisor)
  const { id } = returnOrders.find(
    one => one.memberId === cast.engineer.memberId && one.status === orderStatus.draft,
  )!
  leaves(cast.engineer)
  await lin(submitReturnOrder, { id })
  expect(approvalWith(returnOrders.get(id)!.auditId).applicantId).toBe(cast.serviceAdvisor.memberId)
})

test('his manager finds all his customers in the pool by his name', async () => {
  const { memberId, name: nameOrPhone } = cast.salesperson
  const zhou = person(cast.provinceManager)
  const page = { pageNum: 1, pageSize: 500 }
  const his = salesMarket.customers.all(one => one.accountId === memberId)
  leaves(cast.salesperson)
  const { list } = await zhou(salesBook.getCustomerPoolList, { ...page, nameOrPhone })
  expect(list.map(one => one.id).sort()).toEqual(his.map(one => one.id).sort())
  expect(await zhou(salesBook.getCustomerList, { ...page, nameOrPhone })).toMatchObject({ total: 0 })
})

test.each([
  ['a seller', cast.salesperson, cast.provinceManager],
  ['an engineer', cast.engineer, cast.stationManager],
  ['an adviser', cast.serviceAdvisor, cast.stationManager],
])('the manager of %s reads on all that he finds among his to-dos then whose it was', async (_, he, head) => {
  seedAll()
  const query = { queryType: 'MY_PENDING', condition: '', pageNum: 1, pageSize: 999 } as const
  const todos = async () => (await person(head)(myTodoList, query)).list
  const known = (await todos()).map(one => one.id)
  leaves(he)
  const gained = (await todos()).filter(one => !known.includes(one.id))
  // Leads are there for anybody, what he was asked names who asks, and an order that he was offered is back.
  const his = gained.filter(one => !/线索分配|工具交接|续航里程/.test(one.bizTypeDesc + one.title))
  expect(his.length).toBeGreaterThan(9)
  expect(his.map(one => one.title).filter(title => !title.includes(he.name))).toEqual([])
})

test('whoever comes upon one of his customers is to call his manager, who reads whose it was', async () => {
  const { id, name } = salesMarket.customers.find(
    one => one.accountId === cast.salesperson.memberId && one.customerCate === '2',
  )!
  const li = person(cast.secondSalesperson)
  leaves(cast.salesperson)
  const { name: chargePerson, phone } = cast.provinceManager
  expect((await li(salesBook.existCustomerName, { name, customerCate: 2 })).data).toMatchObject({
    id,
    chargePerson,
    phone,
  })
  const { data } = await li(salesBook.checkCustomerResponsibility, { customerName: name, customerCate: 2 })
  expect(data.accountName).toBe(chargePerson)
  await refused(li(salesBook.addCustomer, { customerCate: 2, name }), `已有同名客户，责任人是${chargePerson}`)
  const question = { customerId: id, visitType: 1, targetTime: '2026-12' }
  expect(await li(salesVisitApi.checkCustomer, question)).toMatchObject({
    msg: `该客户的责任人是${chargePerson}，是否继续创建拜访？`,
  })
  const zhou = person(cast.provinceManager)
  expect(await zhou(salesVisitApi.checkCustomer, question)).toEqual({ customerFlag: true })
  const add = zhou(salesBook.addCustomer, { customerCate: 2, name })
  await refused(add, `已有同名客户，责任人是${cast.salesperson.name}`)
})

test('the customers whom he has planned can be given to a colleague', async () => {
  const zhou = person(cast.provinceManager)
  const planned = async () => {
    const { list } = await zhou(salesBook.getCustomerPoolList, { pageNum: 1, pageSize: 500 })
    return list.filter(one => one.chargeAccountId === cast.salesperson.memberId && !one.canSelected)
  }
  expect(await planned()).not.toEqual([])
  leaves(cast.salesperson)
  expect(await planned()).toEqual([])
})

test('whoever goes to another department leaves his customers and their complaints to others', async () => {
  setClock('2026-12-16 10:00') // a refused replacement card waits for him within its month
  const { memberId } = cast.salesperson
  const wang = person(cast.branchHead)
  const query = { queryType: 'MY_PENDING', condition: '', pageNum: 1, pageSize: 999 } as const
  const left = async () => {
    const { list } = await wang(salesBook.getCustomerPoolList, { pageNum: 1, pageSize: 500 })
    const kinds = (await wang(myTodoList, query)).list.map(one => one.bizTypeDesc)
    return [
      list.some(one => one.chargeAccountId === memberId && !one.canSelected),
      ...['拜访待办', '北斗丢单', '北斗数据上传'].map(kind => kinds.includes(kind)),
    ]
  }
  seedAll()
  expect(await left()).toEqual([true, false, false, false])
  for (const { id, kind, applicantId, ...request } of waitingApprovals())
    if (kind === '销售拜访补卡' && applicantId === memberId)
      decide(id, openTasks({ ...request, kind, applicantId })[0].account, 'reject')
  const own = async () => (await person(cast.salesperson)(myTodoList, query)).list.map(one => one.bizTypeDesc)
  expect(await own()).toContain('销售拜访补卡')
  const unit = salesUnits.find(one => one.memberIds.includes(memberId))!
  salesUnits.update(unit.id, { memberIds: unit.memberIds.filter(id => id !== memberId) })
  expect(await left()).toEqual([false, true, true, true])
  expect((await own()).filter(kind => /拜访|北斗|丢单|商机|协助|复盘|考察|区域线索/.test(kind))).toEqual([])
})

test('whoever leaves his region to run all sales still registers the trucks that he has sold', async () => {
  const { memberId } = cast.salesperson
  const waiting = async () => {
    const query = { queryType: 'MY_PENDING', condition: '', pageNum: 1, pageSize: 999 } as const
    const { list } = await person(cast.salesperson)(myTodoList, query)
    return list.filter(one => one.bizTypeDesc === '北斗数据上传').length
  }
  const before = await waiting()
  expect(before).toBeGreaterThan(0)
  const unit = salesUnits.find(one => one.memberIds.includes(memberId))!
  salesUnits.update(unit.id, { memberIds: without(unit.memberIds, memberId) })
  members.update(memberId, { roles: ['salesAdministrator'] })
  expect(await waiting()).toBe(before)
})

test('a refused return of his waits for the head of his station, and any colleague can send it again', async () => {
  const saleId = demoSaleId('invoiceFailed')
  const { materialId } = sales.get(saleId)!.lines[0]
  const { materialName } = materials.get(materialId)!
  const send = (actor: Actor, busiReturnId?: number, operateType: 'SAVE' | 'COMMIT' = 'COMMIT') =>
    person(actor)(saveReturnBusiOrder, {
      busiReturnId,
      busiPurchaseOrderId: saleId,
      retReasonOption: '配件销售错误',
      retReason: '型号不符',
      operateType,
      materialList: [
        {
          materialId,
          materialName,
          quantity: 1,
          returnItemPhotos: { attachCode: '', attachName: '', attachUrlList: [demoPhoto('配件')] },
        },
      ],
    })
  const waiting = async () => {
    const query = { queryType: 'MY_PENDING', condition: '终端销售退货', pageNum: 1, pageSize: 9 } as const
    return (await person(cast.stationManager)(myTodoList, query)).total
  }
  await send(cast.engineer)
  const { id } = returns.only({ saleId })
  const [request] = waitingApprovals()
  decide(request.id, openTasks(request)[0].account, 'reject')
  await refused(send(cast.serviceAdvisor, id), '退货单不存在')
  expect(await waiting()).toBe(0)
  leaves(cast.engineer)
  expect(await waiting()).toBe(1)
  const { memberId } = cast.serviceAdvisor
  const read = () => person(cast.serviceAdvisor)(terminalReturnOrderDetail, { orderId: id, qryType: 'OTHER' })
  expect((await read()).creator).toBe(memberId)
  await send(cast.serviceAdvisor, id, 'SAVE')
  expect(await waiting()).toBe(1)
  await send(cast.serviceAdvisor, id)
  expect(await waiting()).toBe(0)
  expect(waitingApprovals()[0].applicantId).toBe(memberId)
})

test('whom he was to call today, his store hands out anew at once', async () => {
  const zhou = person(cast.provinceManager)
  const own = leads.all(one => one.ownerId === cast.salesperson.memberId)
  const due = own.find(one => one.nextCall === callingDay())!
  const later = own.find(one => (one.nextCall ?? '') > callingDay())!
  const waiting = async () => {
    const query = { commissionType: storeTodos.overdue, pageNum: 1, pageSize: 100 }
    return (await zhou(storeAgentList, query)).list.map(one => Number(one.id))
  }
  expect(await waiting()).not.toContain(due.id)
  leaves(cast.salesperson)
  expect(await waiting()).toContain(due.id)
  expect(await waiting()).not.toContain(later.id)
  await zhou(batchAllocation, { ids: [String(due.id)], salesmanId: cast.provinceManager.memberId })
  expect(await waiting()).not.toContain(due.id)
})

test('whoever only leaves the store leaves its leads to the manager, too, and none of its to-dos wait for him', async () => {
  const storeTodo = /^(线索|400工单|首次回访|二次回访|转推审批)/
  const todosOf = async (who: Actor) => {
    const query = { queryType: 'MY_PENDING' as const, condition: '', pageNum: 1, pageSize: 999 }
    const { list } = await person(who)(myTodoList, query)
    return list.filter(one => storeTodo.test(one.bizTypeDesc)).map(one => one.bizTypeDesc + one.title)
  }
  const [promise] = (await todosOf(cast.salesperson)).filter(one => one.startsWith('400工单'))
  members.update(cast.salesperson.memberId, { digitalMarketingRole: 'NONE' })
  expect(await todosOf(cast.salesperson)).toEqual([])
  expect(await todosOf(cast.provinceManager)).toContain(`${promise}（${cast.salesperson.name}）`)
  const own = leads.all(one => one.ownerId === cast.salesperson.memberId)
  expect(own.filter(one => one.nextCall === callingDay()).map(stateOf)).not.toContain('toBeAssigned')
})

test('a hotline order that he has left open waits for the manager of his store', async () => {
  const zhou = person(cast.provinceManager)
  const { id } = leads.find(
    one => one.ownerId === cast.salesperson.memberId && one.channel === hotlineChannel && !one.chatRecord,
  )!
  const todos = async () => {
    const query = { queryType: 'MY_PENDING' as const, condition: `XS${id}`, pageNum: 1, pageSize: 9 }
    return (await zhou(myTodoList, query)).list.map(one => one.bizTypeDesc)
  }
  expect(await todos()).toEqual([])
  leaves(cast.salesperson)
  expect(await todos()).toEqual(['400工单'])
  await zhou(closeOrder, { id: String(id), chatRecord: '已回电' })
  expect(await todos()).toEqual([])
})

test('a buyer whom his customer recommends waits at the store', async () => {
  const lead = leads.find(one => one.ownerId === cast.salesperson.memberId && one.revisits.length === 2)!
  leaves(cast.salesperson)
  await person(cast.provinceManager)(saveRevisit, {
    clueId: String(lead.id),
    visitType: 2,
    phoneConnected: 1,
    evaluation: 1,
    remark: '满意',
    recommendName: '高志远',
    recommendPhone: '13911110001',
    nextVisitTime: inDays(30),
  })
  const { storeId, ownerId } = leads.only({ phone: '13911110001' })
  expect([storeId, ownerId]).toEqual([lead.storeId, undefined])
})

test('his manager makes the visits that he has left', async () => {
  const wu = person(cast.stationManager)
  const { id: taskId } = visitTasks.find(
    one => one.memberId === cast.serviceAdvisor.memberId && one.status === taskStatus.saved,
  )!
  const depart = () => wu(goVisit, { taskId, longitude: 120, latitude: 30 })
  await refused(depart(), '拜访任务不存在')
  leaves(cast.serviceAdvisor)
  await depart()
  expect(await wu(getVisitDetail, { id: taskId })).toMatchObject({ status: taskStatus.departed })
})

test("whoever makes the visits of his station's plan has them", async () => {
  const plan = plans.find(one => one.memberId === cast.serviceAdvisor.memberId)!
  leaves(cast.serviceAdvisor)
  plans.update(plan.id, { hasTasks: false, approvalId: waitingApprovals()[0].id })
  const before = visitTasks.all().length
  await person(cast.stationManager)(createVisitTask, { id: plan.id })
  const made = visitTasks.all().slice(before)
  expect(new Set(made.map(one => one.memberId))).toEqual(new Set([cast.stationManager.memberId]))
})

test('hotline orders wait for whoever acts as the head of a station that has lost its leaders', async () => {
  leaves(cast.supervisor)
  leaves(cast.stationManager)
  const { code } = workOrders.find(
    one => one.handlerId === cast.stationManager.memberId && one.status === issueStates.open,
  )!
  const query = { queryType: 'MY_PENDING', condition: code, pageNum: 1, pageSize: 9 } as const
  const { list } = await person(cast.serviceAdvisor)(myTodoList, query)
  expect(list.map(one => one.bizTypeDesc)).toContain('客服工单')
})

test('what stations ask of headquarters goes to whoever works there now', async () => {
  leaves(cast.headquarters)
  const { memberId } = cast.engineer
  const ask = [
    () => askToBorrow({ id: 1, orderNo: 'J1', memberId }),
    () => askForApproval(sales.get(demoSaleId('invoiceFailed'))!),
  ]
  for (const one of ask) expect(one).toThrow(/^找不到审批人/)
  await person(cast.engineer)(myTodoList, { queryType: 'MY_PENDING', condition: '', pageNum: 1, pageSize: 9 })

  members.update(cast.secondSalesperson.memberId, { roles: ['factoryService'] })
  for (const one of ask) {
    one()
    expect(waitingApprovals()[0].steps[1].tasks[0].memberId).toBe(cast.secondSalesperson.memberId)
  }
})

test('the leaders of his organisation handle his hotline orders, and decide the appeals that waited for him', async () => {
  const wu = person(cast.stationManager)
  const todos = async (queryType: 'MY_PENDING' | 'MY_FINISH', condition: string) => {
    const { list } = await wu(myTodoList, { queryType, condition, pageNum: 1, pageSize: 9 })
    return list.map(one => one.bizTypeDesc)
  }
  const { memberId: handlerId } = cast.serviceAdvisor
  leaves(cast.serviceAdvisor)
  const [open, closed] = [issueStates.open, issueStates.closed].map(status =>
    workOrders.find(one => one.handlerId === handlerId && one.status === status)!,
  )
  expect(await todos('MY_PENDING', open.code)).toEqual(['客服工单'])
  expect(await todos('MY_FINISH', closed.code)).toEqual([])
  const { list } = await wu(assistList, { status: 0, pageNum: 1, pageSize: 50 })
  expect(list.map(one => one.id)).toContain(open.id)
  await wu(applyClose, { id: open.id, unanimousStatus: 1 })
  expect(await todos('MY_PENDING', open.code)).toEqual([])
  expect(await todos('MY_FINISH', open.code)).toEqual(['客服工单'])

  const { id, issueId } = appeals.find(one => !one.status)!
  const { code } = workOrders.get(issueId)!
  expect(await todos('MY_PENDING', code)).toEqual([])
  leaves(cast.supervisor)
  expect(await todos('MY_PENDING', code)).toEqual(['工单申诉'])
  const [shown] = (await wu(appealList, { issueId, pageNum: 1, pageSize: 9 })).list
  expect(shown.approvalAccountId).toBe(cast.stationManager.memberId)
  await wu(putAppealDetails, { id, status: 1, content: '' })
  expect(await todos('MY_FINISH', code)).toEqual(['工单申诉'])
})

test('his station counts his tools and hands them over, and headquarters closes what he has to pay for', async () => {
  const [zheng, hq] = [cast.secondEngineer, cast.headquarters].map(person)
  const { memberId } = cast.engineer
  const todosOf = async (who: typeof hq, condition: string) =>
    (await who(myTodoList, { queryType: 'MY_PENDING', condition, pageNum: 1, pageSize: 9 })).list.length
  leaves(cast.engineer)

  const count = subTasks.find(one => one.keeperId === memberId && one.status === 'PENDING')!
  expect(await todosOf(zheng, count.orderNo)).toBe(1)
  const { items } = await zheng(getInventorySubTaskDetail, { id: count.id })
  await zheng(submitInventorySubTask, {
    id: count.id,
    items: items!.map(({ instanceNo, toolName }) => ({
      instanceNo,
      toolName,
      physicalStatus: '正常' as const,
      photoUrls: [demoPhoto('工具')],
    })),
  })
  expect(waitingApprovals()[0].applicantId).toBe(cast.secondEngineer.memberId)

  const { list } = await zheng(getToolInstanceListMe, { status: 'IN_USE', pageNum: 1, pageSize: 99 })
  const { instanceNo } = list.find(one => one.keeperHasLeft && !one.isInScrapReview)!
  const receiver = engineersOf(cast.engineer.orgId).at(-1)!
  await zheng(createAndSubmitHandoverOrder, {
    fromKeeper: '',
    fromEmployeeNo: '',
    toKeeper: receiver.name,
    toEmployeeNo: receiver.workNo,
    toPhone: '',
    handoverType: '离职',
    planHandoverDate: '2030-01-02',
    reason: '',
    remark: '',
    items: [{ instanceNo, photoUrls: [] }],
  })
  const [{ id: requestId }] = waitingApprovals()
  for (const decider of [receiver, members.get(cast.headquarters.memberId)!])
    decide(requestId, decider.domainAccount, 'completion')
  expect(tools.only({ instanceNo }).keeperId).toBe(receiver.id)

  const charge = compensations.find(one => one.keeperId === memberId && one.status === 'PENDING_CONFIRM')!
  expect(await todosOf(hq, charge.orderNo)).toBe(1)
  await refused(zheng(confirmCompensationOrder, { id: charge.id }), '赔偿单不存在')
  await hq(confirmCompensationOrder, { id: charge.id })
  expect(tools.get(charge.toolId)!.status).toBe('COMPENSATED')
})
