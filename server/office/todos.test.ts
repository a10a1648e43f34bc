/*
 * Tests the to-dos as the demo people see them. The tests decide, refuse, hand on or withdraw
 * requests, partly through the approvals directly and partly through the endpoints, and then read
 * the lists, counts, links and phone messages of those concerned. Many look up a waiting request
 * by kind or title, so they depend on what the demo data holds. Several call `allApprovals` first,
 * before they search for a request or decide one.
 */
import { sortBy } from 'es-toolkit'
import { expect, test } from 'vitest'
import { myTodoRead, myTodoStatistics, type TodoQueryType } from '@/api/office/myTodo'
import { submitOutUser } from '@/api/serviceStation/serviceOrder'
import { internationalBook } from '@/api/gcustomer/crm'
import { salesBook } from '@/api/marketing/crm'
import { queryBdsBookingDetailNew, queryBookingDetail, queryContractDetail } from '@/api/marketing/insurance'
import { getLostOrderBdDetail, getLostOrderDetail, reportLostOrderAudit } from '@/api/marketing/lostOrders'
import { salesPlanApi } from '@/api/marketing/monthPlans'
import { detailBackCompanyInspection } from '@/api/marketing/returnToCompanyInspection'
import { queryAuditReceiptDetail } from '@/api/marketing/shippingReceipt'
import { salesReplacementApi, salesTodoApi } from '@/api/marketing/visits'
import { outLogFactory } from '@/api/operationLog'
import {
  cancelAllocation,
  checkStatus,
  getTaskOrderDetail,
  sureBatchCheckOrder,
} from '@/api/serviceStation/checkOrder'
import { getIssueDetails } from '@/api/svcdesk/workOrders'
import { approveIm, getTaskDetail, imStatuses } from '@/api/task'
import { allPages } from '@/areas'
import { openTasks } from '@server/core/approvalFlow'
import { allApprovals, approvals, decide, waitingApprovals, withdraw } from '@server/core/approvals'
import { cast, listedActors, orgs, type Actor } from '@server/core/cast'
import { now, setClock, timeAgo } from '@server/core/clock'
import { seedAll } from '@server/core/database'
import { members } from '@server/core/people'
import { beidouRecords } from '@server/marketing/lostOrders/beidou'
import { salesMarket } from '@server/marketing/salesCustomers'
import { restingPlace } from '@server/marketing/testing'
import { checks } from '@server/serviceStation/checkOrder/records'
import { serviceOrders } from '@server/serviceStation/serviceOrder'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { decideApproval, person, phoneOf, refusal, refused, todosOf } from '@server/testing'

/**
 * The caller that `person` returns. It is called with an endpoint and its input, and carries the
 * record of its `member`.
 */
type Person = ReturnType<typeof person>
const listOf = (who: Pick<Actor, 'memberId'>, queryType: TodoQueryType, condition?: string) =>
  todosOf(person(who), condition, queryType)

test('all demo requests are known from the start, whichever seeds have run', () => {
  // The ids have to be noted before `seedAll`. A request that turns up only afterwards is reported
  // by its kind.
  const known = allApprovals().map(one => one.id)
  seedAll()
  expect(approvals.all(one => !known.includes(one.id)).map(one => one.kind)).toEqual([])
})

test('no demo request seems to have been made, or decided, at the first start', () => {
  const justNow = timeAgo(1, 'minute')
  // One recent entry in the log is enough to report a request, be it the submission or a later
  // decision. The title goes into the failure message, to tell which demo request needs an earlier
  // time.
  const fresh = allApprovals().filter(({ log }) => log.some(({ time }) => time > justNow))
  expect(fresh.map(({ kind, title }) => `${kind} ${title}`)).toEqual([])
})

test('every to-do has an id of its own, links to a page, and is counted on the home page', async () => {
  const working = listedActors().filter(
    ({ jobs: [job] }) => job && job.valid !== false && job.workStatus !== false,
  )
  for (const actor of working) {
    const [todos, pending] = [await listOf(actor, 'MY_ALL'), await listOf(actor, 'MY_PENDING')]
    // To-dos without a link are left out here, as not each has a page to open.
    const addresses = todos.flatMap(({ appUrl }) => appUrl?.split('?')[0] ?? [])
    expect(addresses.filter(address => !(address in allPages))).toEqual([])
    // An id is a hash of type, number, title and submission. Two to-dos that agree in all four
    // would share one id, and the set would be smaller than the list.
    expect(new Set(todos.map(one => one.id)).size).toBe(todos.length)
    expect((await person(actor)(myTodoStatistics)).data.pendingCount).toBe(pending.length)
  }
})

test('whoever decides reads who asks, once', async () => {
  seedAll()
  const titles = (await listOf(cast.headquarters, 'MY_PENDING')).map(one => one.title)
  const { name, memberId } = cast.engineer
  // Only requests whose first open task lies with headquarters, so that they must be in the list
  // read above.
  const asked = waitingApprovals().filter(
    one => one.applicantId === memberId && openTasks(one)[0].memberId === cast.headquarters.memberId,
  )
  // Makes sure that the test covers requests whose own title doesn't name the applicant, where the
  // list has to add the name.
  expect(asked.some(one => !one.title.includes(name))).toBe(true)
  // Splitting at the name gives two pieces only if it occurs exactly once: one piece means that it
  // is missing, three that it is there twice. A request that isn't listed fails too.
  for (const { title } of asked)
    expect(titles.find(one => one.startsWith(title))?.split(name)).toHaveLength(2)
})

test.each([
  ['任务', '/pages/task/taskDetail', cast.serviceAdvisor, cast.namesake],
  ['工单派工', '/serviceStation/serviceOrder/index', cast.stationManager, cast.engineer],
  ['服务工单', '/serviceStation/serviceOrder/index', cast.engineer, cast.headquarters],
  ['服务工单', '/serviceStation/serviceOrder/franchiseDetail', cast.engineer, cast.headquarters],
  ['配件意向单', '/serviceStation/partOnline/index', cast.stationManager, cast.serviceAdvisor],
  ['配件订单', '/serviceStation/partStation/index', cast.stationManager, cast.engineer],
  ['400商机', '/marketing/crm/visit/index', cast.salesperson, cast.engineer],
  ['预约单', '/svcdesk/reservation/index', cast.stationManager, cast.engineer],
  ['配件意向单', '/serviceStation/partOnline/detail', cast.engineer, cast.serviceAdvisor],
  ['评价激励', '/serviceStation/evaluateEncourage/index', cast.engineer, cast.serviceAdvisor],
  ['B岗协助工单', '/marketing/crm/orderAssistance/detail', cast.salesperson, cast.provinceManager],
  ['北斗丢单', '/marketing/crm/visit/lostOrders/index', cast.salesperson, cast.provinceManager],
  ['计划复盘', '/marketing/crm/visit/planReview/edit', cast.salesperson, cast.engineer],
  ['上装照片', '/marketing/van/topManager/apply', cast.headquarters, cast.serviceAdvisor],
])('%s waits on %s for one person, and not for another', async (kind, page, one, another) => {
  const pagesOf = async (who: Actor) =>
    (await listOf(who, 'MY_PENDING'))
      .filter(todo => todo.bizTypeDesc === kind)
      .map(todo => todo.appUrl?.split('?')[0])
  // The first person may have further to-dos of this kind with other pages, but the second may
  // have none of this kind at all.
  expect([await pagesOf(one), await pagesOf(another)]).toEqual([expect.arrayContaining([page]), []])
})

// Each row pairs a kind of request with the endpoint behind its page. The id comes as text from
// the link, so endpoints that want a number convert it.
test.each<[string, (who: Person, id: string) => Promise<unknown>]>([
  ['保险数据登记', (who, id) => who(queryBookingDetail, { id })],
  ['北斗数据登记', (who, id) => who(queryBdsBookingDetailNew, { id })],
  ['国际客户分配', (who, id) => who(internationalBook.companyDetail, { id })],
  ['国际客户权限申请', (who, id) => who(internationalBook.companyDetail, { id })],
  ['工单延期关闭', (who, id) => who(getIssueDetails, { id: Number(id) })],
])('whoever is asked about a request reads behind his to-do what it is about: %s', async (kind, read) => {
  // Takes the last waiting request of the kind; the demo data must hold at least one.
  const request = allApprovals().findLast(one => one.kind === kind && one.state === 'waiting')!
  const [who] = openTasks(request)
  const [{ appUrl = '' }] = await listOf(who, 'MY_PENDING', request.title)
  // Reads the id out of the link, as the app's page would: `?customId=12` gives "12". The `\b`
  // keeps the end of a longer name, as in `orderid=12`, from matching.
  await expect(read(person(who), /\b(?:id|customId)=(\d+)/.exec(appUrl)![1])).resolves.toBeTruthy()
})

/**
 * The part of a request's data from which the rows below take their id: the first reads by the
 * record, the second by the customer.
 */
type About = { recordId: number; customerId: number }
test.each<
  [string, ask: (seller: Person) => Promise<unknown>, read: (who: Person, about: About) => Promise<unknown>]
>([
  [
    '北斗丢单未报备说明',
    async seller => {
      // The seller can only explain a record of his own, so one is searched by his member id.
      const { id, beidouId } = beidouRecords.find(one => one.memberId === seller.member.id)!
      await seller(reportLostOrderAudit, { id, beidouId, reason: '客户临时改变主意' })
    },
    (who, { recordId: id }) => who(getLostOrderBdDetail, { id }),
  ],
  [
    '销售客户常驻地审核',
    async seller => {
      const { id: customerId } = salesMarket.customers.find(one => one.accountId === seller.member.id)!
      await seller(salesBook.submitAddressAudit, restingPlace(customerId))
    },
    (who, { customerId: id }) => who(salesBook.companyDetail, { id }),
  ],
])('whoever is asked about a %s reads it, also if he works in another region', async (kind, ask, readAs) => {
  const seller = person(cast.salesperson)
  await ask(seller)
  // The request that `ask` has just made is the last of its kind.
  const request = approvals.all(one => one.kind === kind).at(-1)!
  const stranger = person(cast.northBranchHead)
  // A function, not a promise, because the same read is tried three times: before the transfer,
  // after it, and after the decision.
  const read = () => readAs(stranger, request.data)
  // Shows that the stranger has no access by his own role. Otherwise the success further down
  // would prove nothing about the transfer.
  await expect(read()).rejects.toThrow()
  const [{ account }] = openTasks(request)
  // The transfer is made in the name of whoever holds the open task, and names its target by
  // domain account.
  decide(request.id, account, 'transfer', { targetDomainAccount: stranger.member.domainAccount })
  const [{ appUrl }] = await listOf(cast.northBranchHead, 'MY_PENDING', request.title)
  expect(appUrl).toMatch(/[iI]d=\d+/)
  await expect(read()).resolves.toBeTruthy()
  decide(request.id, stranger.member.domainAccount, 'completion')
  const [decided] = await listOf(cast.northBranchHead, 'MY_FINISH', request.title)
  // Whether he may still read it after the decision depends on the kind. The test only demands
  // that both agree: a link is there exactly if the read goes through.
  expect(Boolean(decided.appUrl)).toBe((await refusal(read())) === 'taken')
})

test.each<[string, (who: Person, id: string) => Promise<unknown>]>([
  ['销售拜访待办', (who, id) => who(salesTodoApi.visitPendingDetail, { id })],
  ['销售拜访补卡', (who, visitId) => who(salesReplacementApi.bukaDetails, { visitId })],
  ['保险数据登记', (who, id) => who(queryContractDetail, { id }).then(() => who(queryBookingDetail, { id }))],
  ['车辆签收单', (who, id) => who(queryAuditReceiptDetail, { id })],
  ['丢单报备', (who, id) => who(getLostOrderDetail, { id: Number(id) })],
  ['销售拜访计划', (who, id) => who(salesPlanApi.visitPlanDetail, { id: Number(id) })],
  ['回司考察申请', (who, id) => who(detailBackCompanyInspection, { id })],
  ['国际客户权限申请', (who, id) => who(internationalBook.companyDetail, { id })],
  [
    '检查单完工审批',
    async (who, taskCode) => {
      // A check is read in two steps: its task code leads to the order, and the order's id to its
      // log. The clerk has to get through both.
      const { data } = await who(getTaskOrderDetail, { taskCode })
      return who(outLogFactory, { busiType: 'CHECK_TASK', busiId: data!.id })
    },
  ],
])('whoever a %s was handed on to reads it, whatever his work is', async (kind, read) => {
  // The clerk stands for somebody whose own work gives no access to any of these records, which
  // the first read below confirms for each.
  const clerk = person(cast.factoryClerk)
  const request = allApprovals().findLast(one => one.kind === kind && one.state === 'waiting')!
  // Ids may contain letters here, as one of the kinds is opened by a task code; hence `\w+`
  // instead of `\d+`.
  const id = /\b(?:id|visitId|customId)=(\w+)/.exec(request.appUrl!)![1]
  // Before the transfer, the record is reported as not existing, rather than as forbidden.
  await refused(read(clerk, id), /不存在/)
  const [{ account }] = openTasks(request)
  decide(request.id, account, 'transfer', { targetDomainAccount: clerk.member.domainAccount })
  await expect(read(clerk, id)).resolves.toBeTruthy()
  decide(request.id, clerk.member.domainAccount, 'completion')
  const [decided] = await listOf(cast.factoryClerk, 'MY_FINISH', request.title)
  // As above, the link must be there exactly if the clerk can still read the record.
  expect(Boolean(decided.appUrl)).toBe((await refusal(read(clerk, id))) === 'taken')
})

test('a request that is handed on late stands first among the to-dos of whoever gets it', async () => {
  // The oldest waiting request is the hardest case: sorted by its creation, it would stand last.
  // It comes first only if the time of the transfer counts as its submission.
  const [request] = sortBy(waitingApprovals(), ['createTime'])
  const [{ account }] = openTasks(request)
  decide(request.id, account, 'transfer', {
    targetDomainAccount: person(cast.factoryClerk).member.domainAccount,
  })
  const [first] = await listOf(cast.factoryClerk, 'MY_PENDING')
  // `toContain`, since the list may add a reason or a name to the request's title.
  expect(first.title).toContain(request.title)
})

test('a review that is done opens to be read, not as if it were still being written', async () => {
  // While the review waits, its to-do leads to `planReview/edit`, as the table further up expects.
  // Once finished, the same kind must lead to the page for reading.
  const [{ appUrl }] = await listOf(cast.salesperson, 'MY_FINISH', '待复盘')
  expect(appUrl).toMatch('/marketing/crm/visit/planReview/details')
})

test('a to-do goes when its record moves on', async () => {
  // Asks the server anew at each call, so that it shows the list before and after the approval.
  const waiting = () => listOf(cast.supervisor, 'MY_PENDING', '泰田物流车队试驾')
  const [{ appUrl }] = await waiting()
  const zhao = person(cast.supervisor)
  // Takes what follows the first `=`, which works only as long as the project's id is the first
  // parameter of the link and no other follows it.
  const { approvalPendingIms } = await zhao(getTaskDetail, { projectId: appUrl!.split('=')[1] })
  await zhao(approveIm, { imId: approvalPendingIms![0].imId, imStatus: imStatuses.passed, imContent: '' })
  expect(await waiting()).toEqual([])
})

test('a request is pending for who is asked and started for who asks, and done for both once decided', async () => {
  // Both look at the same request through `MY_ALL`, once as the one who decides and once as the
  // one who asked.
  const seen = async () => [
    (await listOf(cast.provinceManager, 'MY_ALL', '回司考察申请'))[0].statusDesc,
    (await listOf(cast.salesperson, 'MY_ALL', '回司考察申请'))[0].statusDesc,
  ]
  // The request is past its due time, but only the one who has to decide reads so. For the
  // applicant, `stateOf` finds `isWithOthers` first and never gets to the due time.
  expect(await seen()).toEqual(['已超期', '审批中'])
  decideApproval('回司考察申请')
  expect(await seen()).toEqual(['已通过', '已通过'])
})

// Each row gives the decision, the words of the phone message, the state in the list, and what is
// added to the title there. An approval adds nothing to the title, even though a comment is sent
// along in both cases.
test.each([
  ['completion', '已通过', '已通过', ''],
  ['reject', '被驳回：日期冲突', '已驳回', '：日期冲突'],
] as const)(
  'after a %s whoever has asked hears so at once, and finds it later',
  async (how, word, state, why) => {
    // The phone has to listen before the decision is made, or the message could be missed.
    const pushes = await phoneOf(person(cast.salesperson))
    allApprovals()
    const { title } = decideApproval('回司考察申请', how, { comment: '日期冲突' })
    // The message arrives some time after the decision, so the test polls for it instead of
    // looking once.
    await expect.poll(() => pushes.at(-1)).toBe(`${title} ${word}`)
    const [found] = await listOf(cast.salesperson, 'MY_CREATE', title)
    expect(found).toMatchObject({ statusDesc: state, title: title + why })
  },
)

test.each([
  ['回司考察申请', '/marketing/crm/returnToCompanyInspection/'],
  ['借件单', '/serviceStation/borrowOrder/detail'],
  ['异常完工', '/serviceStation/serviceOrder/franchiseDetail'], // the factory has a page of its own
])('a tap on the outcome of a %s leads its applicant to %s', async (title, page) => {
  allApprovals()
  const { applicantId } = waitingApprovals().find(one => one.title.includes(title))!
  // The second argument picks what is noted of each message: here its payload instead of its text,
  // with an empty text for those that have none.
  const leads = await phoneOf(person({ memberId: applicantId }), ({ payload = '' }) => payload)
  decideApproval(title)
  // The quote after the page is left open on purpose, since the address may go on with a further
  // path or parameters.
  await expect.poll(() => leads.at(-1)).toContain(`"path":"${page}`)
  // The payload also names the applicant's organisation, because one person can be a member of
  // several.
  expect(JSON.parse(leads.at(-1)!).orgId).toBe(members.get(applicantId)!.orgId)
})

test.each(['外出申请', '检查单完工', '保险数据登记', '工单延期关闭'])(
  'a tap on the refusal of a %s opens what waits for its applicant now',
  async title => {
    allApprovals()
    const request = waitingApprovals().find(one => one.title.includes(title))!
    const applicant = person({ memberId: request.applicantId })
    const leads = await phoneOf(applicant, ({ payload = '' }) => payload)
    decideApproval(request.title, 'reject', { comment: '请补充说明' })
    // The reason of the refusal serves to find the to-do, as it is added to the title of whatever
    // waits for the applicant again.
    const { appUrl } = (await todosOf(applicant)).find(one => one.title.includes('请补充说明'))!
    // `JSON.stringify` closes the quote, so here the whole address has to match, parameters
    // included, and not just its beginning.
    await expect.poll(() => leads.at(-1)).toContain(`"path":${JSON.stringify(appUrl)}`)
  },
)

test('whoever was refused a customer, or has let one go, isn’t led to a page that he may not read', async () => {
  const [yang, li] = [cast.jiangsuSalesperson, cast.secondSalesperson]
  // A customer that belongs to the second salesperson, so that the first has to apply for it and
  // the second can later give it away.
  const customer = salesMarket.customers.find(
    ({ id, accountId, customerStatus }) =>
      accountId === li.memberId && customerStatus === 2 && !salesMarket.visits.of(id).nextVisitTime,
  )!
  const page = expect.stringContaining(`customId=${customer.id}`)
  // Both requests are about the same customer, so the start of the title tells them apart.
  const linkOf = async (who: Actor, title: string) =>
    (await listOf(who, 'MY_CREATE', customer.name)).find(one => one.title.startsWith(title))!.appUrl
  const apply = () =>
    person(yang)(salesBook.submitCustomerApplyChargeAudit, {
      toAssignCustomers: [{ customerId: customer.id, name: customer.name }],
      applyType: 'charge',
    })
  await apply()
  // While the application waits, the applicant may open the customer; after the refusal he loses
  // the link.
  expect(await linkOf(yang, '申请成为责任人')).toEqual(page)
  decideApproval(customer.name, 'reject')
  expect(await linkOf(yang, '申请成为责任人')).toBeUndefined()

  await person(li)(salesBook.customerTransfer, {
    id: customer.id,
    customerName: customer.name,
    accountId: yang.memberId,
    accountName: yang.name,
    transferReason: '',
  })
  // Until the transfer is approved, the customer still belongs to the one who gives it away, and
  // the link stays.
  expect(await linkOf(li, '转让给杨帆')).toEqual(page)
  decideApproval(customer.name)
  expect(await linkOf(li, '转让给杨帆')).toBeUndefined()
  // The old application was refused, yet its link is back, because the customer is his now. A link
  // depends on what somebody may read at present, not on how the request ended.
  expect(await linkOf(yang, '申请成为责任人')).toEqual(page)
  const decided = await listOf(cast.provinceManager, 'MY_FINISH', customer.name)
  // The entry itself stays in the list of the one who decided; only its link is gone.
  expect(decided.map(one => one.appUrl)).toEqual([undefined])
})

test("whoever has handed on a visit's to-do isn't led to it once that was taken back", async () => {
  allApprovals()
  const request = waitingApprovals().find(one => one.kind === '销售拜访待办')!
  const { id, title, data, applicantId } = request
  const [{ account, memberId }] = openTasks(request)
  decide(id, account, 'transfer', { targetDomainAccount: person(cast.factoryClerk).member.domainAccount })
  // Only now does the to-do lose its page: the applicant takes the request back after it was
  // handed on.
  withdraw(id, members.get(applicantId)!)
  expect(await refusal(person({ memberId })(salesTodoApi.visitPendingDetail, { id: data.todoId }))).toMatch(
    '待办',
  )
  // Expects one entry without a link. Handing on counts as having done the to-do, so it stays
  // among the finished ones.
  expect((await listOf({ memberId }, 'MY_FINISH', title)).map(one => one.appUrl)).toEqual([undefined])
})

test('what somebody has just decided stands first among what is done, and tells how', async () => {
  allApprovals()
  const { memberId } = cast.provinceManager
  const own = waitingApprovals().filter(one => openTasks(one).some(task => task.memberId === memberId))
  // The oldest request, which would not come first if the finished ones were sorted by creation.
  const [{ id, title }] = sortBy(own, ['createTime'])
  // Moves the clock on by a minute, so that the decision is later than what was done up to now.
  // With equal times, the order would say nothing.
  setClock(now() + 60_000)
  decide(id, members.get(memberId)!.domainAccount, 'reject', { comment: '请补充' })
  const [first] = await listOf(cast.provinceManager, 'MY_FINISH')
  expect(first).toMatchObject({ title: expect.stringContaining(title), statusDesc: '已驳回' })
})

test('a request that its applicant has taken back doesn’t pass for a decided one', async () => {
  const applicant = members.get(cast.salesperson.memberId)!
  allApprovals()
  const { id, title } = waitingApprovals().find(one => one.applicantId === applicant.id)!
  withdraw(id, applicant)
  // A withdrawn request stays listed for its applicant, but with a state of its own, neither
  // approved nor refused.
  expect((await listOf(cast.salesperson, 'MY_CREATE', title))[0].statusDesc).toBe('已撤回')
})

test('somebody with two jobs finds a request only in the organisation that was asked', async () => {
  // Each job has its own member record: the user id is the same, the member id differs. To-dos
  // hang on the member, not on the user.
  const { id: abroad } = members.only({ userId: cast.headquarters.userId, orgId: orgs.abroad.id })
  expect(await listOf(cast.headquarters, 'MY_PENDING', '借件')).not.toEqual([])
  // `MY_ALL` is the widest tab, so an empty answer rules out finished to-dos and own requests as
  // well.
  expect(await listOf({ ...cast.headquarters, memberId: abroad }, 'MY_ALL', '借件')).toEqual([])
})

test('a to-do counts as done for whoever has done it, not for a colleague who could have', async () => {
  // Uses `orderNo`, which is declared further down. That works because the function is first
  // called after that declaration.
  const done = async (who: Actor) => [
    (await person(who)(myTodoStatistics)).data.todayFinishCount,
    (await listOf(who, 'MY_FINISH', orderNo)).map(one => one.bizTypeDesc),
  ]
  const { id, orderNo } = serviceOrders.get(demoOrderId('newRepair'))!
  const manager = members.get(cast.stationManager.memberId)!
  // A copy of the manager's record under a new id gives a colleague with the same duties, who
  // therefore sees the same to-do.
  const colleague = { ...cast.serviceAdvisor, memberId: members.insert({ ...manager, name: '站长' }).id }
  // The demo data may already hold something done today, so only the difference is checked.
  const [before] = await done(cast.stationManager)
  expect(await listOf(colleague, 'MY_PENDING', orderNo)).toHaveLength(1)
  await person(cast.stationManager)(submitOutUser, {
    workOrderId: id,
    pictureType: 'dispatchWorker',
    workArray: [{ id: cast.engineer.userId }],
  })
  expect(await done(cast.stationManager)).toEqual([Number(before) + 1, ['工单派工']])
  // For the colleague the to-do vanishes without a trace: it no longer waits, and it doesn't count
  // as done either.
  expect([await done(colleague), await listOf(colleague, 'MY_PENDING', orderNo)]).toEqual([[0, []], []])
})

test('what comes back to whoever has done it waits again, and counts once', async () => {
  const { taskCode } = checks.find(one => one.status === checkStatus.toAllocate)!
  const factory = person(cast.headquarters)
  const done = async () => (await factory(myTodoStatistics)).data.todayFinishCount
  const before = await done()
  const states = async () => (await listOf(cast.headquarters, 'MY_ALL', taskCode)).map(one => one.statusDesc)
  // The second round matters: the same to-do is then done for the second time, and the count must
  // still be `before + 1`, not `before + 2`.
  for (const _ of [1, 2]) {
    await factory(sureBatchCheckOrder, {
      orgExtId: 13,
      taskCode: [taskCode],
      agencyName: '',
      customerId: orgs.dealer.id,
    })
    expect([await states(), await done()]).toEqual([['已办理'], before + 1])
    await factory(cancelAllocation, { taskCode })
    expect([await states(), await done()]).toEqual([['待办理'], before])
  }
})

test("a read mark is the reader's own", async () => {
  const reading = async (who: Actor) => (await listOf(who, 'MY_PENDING', '三季度重点客户回访'))[0]
  const { id } = await reading(cast.serviceAdvisor)
  await person(cast.serviceAdvisor)(myTodoRead, { id })
  // The id comes from the to-do's content and not from its reader, which is why a read mark has to
  // store the member too.
  expect([await reading(cast.serviceAdvisor), await reading(cast.engineer)]).toMatchObject([
    { isRead: 'Y' },
    { isRead: 'N' },
  ])
  // Marking looks only through the reader's own lists, so the id of somebody else's to-do is
  // treated as unknown.
  await refused(person(cast.namesake)(myTodoRead, { id }), '待办不存在')
})

test.each(['借件单', '核销单', '终端销售', '工具交接单', '工具报废单', '外出申请'])(
  'whoever has asked for a refused %s finds it among his to-dos, with the reason and a page to change it',
  async kind => {
    allApprovals()
    const { applicantId, title } = decideApproval(kind, 'reject', { comment: '照片不清晰' })
    // Exactly one entry is expected. The `$` makes sure that the reason ends the title, with no
    // name added behind it, and `isRead` shows that the refusal is news to the applicant.
    expect(await listOf({ memberId: applicantId }, 'MY_PENDING', title)).toMatchObject([
      { title: expect.stringMatching(/被驳回.*：照片不清晰$/), appUrl: expect.any(String), isRead: 'N' },
    ])
  },
)

test.each([
  '异常完工',
  '销售拜访待办',
  '工单延期关闭',
  '北斗数据登记',
  '交机单审批',
  '检查单完工审批',
  '工具盘点表',
])(
  'what a refused %s gives back stands first among the to-dos of whoever does it, with the reason',
  async kind => {
    const request = allApprovals().findLast(one => one.kind === kind && one.state === 'waiting')!
    // The time of the refusal becomes the submission time of the to-do that comes back. Moved on
    // by a minute, it is later than that of the others, which puts the to-do on top.
    setClock(now() + 60_000)
    decide(request.id, openTasks(request)[0].account, 'reject', { comment: '照片不清晰' })
    const [{ title }] = await listOf({ memberId: request.applicantId }, 'MY_PENDING')
    // Unlike a refused request that its applicant sees again, this is the original to-do under its
    // own title, with the kind of request and the reason added in brackets.
    expect(title).toContain(`（${kind}被驳回：照片不清晰）`)
  },
)

test('what was done and comes back refused no longer passes for done', async () => {
  const seller = person(cast.salesperson)
  const { id, beidouId, company } = beidouRecords.find(one => one.memberId === seller.member.id)!
  // The record's number serves as the condition, so that other to-dos of the salesperson don't
  // disturb the comparison.
  const listed = async (tab: TodoQueryType) =>
    (await listOf(cast.salesperson, tab, `BD${id}`)).map(one => one.bizTypeDesc)
  await seller(reportLostOrderAudit, { id, beidouId, reason: '客户临时改变主意' })
  // Handing in the explanation is enough to finish the to-do, although nobody has decided on it
  // yet.
  expect([await listed('MY_PENDING'), await listed('MY_FINISH')]).toEqual([[], ['北斗丢单']])
  decideApproval(`北斗丢单未报备说明：${company}`, 'reject')
  expect([await listed('MY_PENDING'), await listed('MY_FINISH')]).toEqual([['北斗丢单'], []])
})
