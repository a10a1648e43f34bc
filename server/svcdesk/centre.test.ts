/*
 * Tests the service centre through its endpoints. Demo people make the calls, and the outcome is
 * read from lists, to-dos, pushes or directly from the collections. Orders are found by a piece of
 * their seeded text, so a change of those texts breaks the tests. `setClock` moves the server's
 * time on, which lets deadlines, absences and transfers run out at once. A few tests change a
 * collection directly to reach a state that would take many calls.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { TodoQueryType } from '@/api/office/myTodo'
import {
  bindingNum,
  closeOrderApi,
  exclusiveServiceList,
  overTimeFlags,
  queryUserTruckList,
  postExclusiveServiceUpdateState,
  returnVisitList,
  soonCall,
  statisticsInfo,
  visitDetail,
} from '@/api/svcdesk/exclusive'
import { submitAbnorm, updateServiceOrderVin } from '@/api/serviceStation/serviceOrder'
import { transWorkOrder } from '@/api/serviceStation/station'
import {
  appointmentorderList,
  changeAppointment,
  getAppointmentDetail,
  issueServiceOrder,
  updateAppointment,
  requestTypes,
  type ServiceRequest,
} from '@/api/svcdesk/reservation'
import {
  feedbackConfirm,
  feedbackEvaluate,
  feedbackReply,
  feedbackStates,
  getFeedBackList,
  getOrderDetail,
  type Evaluation,
} from '@/api/svcdesk/feedback'
import {
  checkTravelOrder,
  TickStatus,
  getTravelOrderByVisitNo,
  getTravelOrderDetail,
  travelSingleVistors,
  VisitorStatus,
} from '@/api/svcdesk/travel'
import { absenceStates, addAuthorize, closeAuthorize, getAuthorize } from '@/api/svcdesk/authorization'
import { getReportToApp, getStatisticsToApp } from '@/api/svcdesk/problem'
import * as api from '@/api/svcdesk/workOrders'
import { at, cast, orgs } from '@server/core/cast'
import { inDays, now, nowText, setClock, timeText, today } from '@server/core/clock'
import { seedAll } from '@server/core/database'
import { serviceOrders } from '@server/serviceStation/serviceOrder'
import { decideApproval, person, phoneOf, refused, todosOf } from '@server/testing'
import { demoVin, truckWithVin } from '@server/trucks/trucks'
import { serviceRecords } from './contacts'
import { newWorkOrder } from './kinds'
import { bookings } from './travel'
import { addReply, appeals, isClosedLate, workOrders } from './workOrders'

/**
 * The names take the people by position, so both lists must keep the same order. `person` gives a
 * function that calls an endpoint in somebody's name and carries his `member`.
 */
const [lin, wu, zhao, han, namesake, liu] = [
  cast.serviceAdvisor,
  cast.stationManager,
  cast.supervisor,
  cast.stationClerk,
  cast.namesake,
  cast.headquarters,
].map(person)
/**
 * Tests that search a list see no more than these first fifty rows.
 */
const page = { pageNum: 1, pageSize: 50 }
const attachments = { imageUrlList: [] }
/**
 * Searches the list that Lin gets for status 0, which holds closed orders too. If no text matches,
 * the result is undefined in spite of the `!`, and the test fails where it reads a field.
 */
const about = async (text: string) =>
  (await lin(api.myOrderList, { status: 0, ...page })).list.find(one => one.content.includes(text))!

const handTo = ({ member }: typeof lin, id: number, by = lin, remark = '一二三四五六七八九十') =>
  by(api.turnToEmployee, {
    id,
    issueId: id,
    receiverId: member.id,
    receiverName: '',
    receiverPhone: '',
    remark,
  })

// The two messages differ on purpose: Zhao can see the order and hears that he may not handle it,
// while to a stranger it doesn't exist.
test('only those who work on an order act on it, and strangers learn no number', async () => {
  const { id } = await about('救援收费')
  await refused(zhao(api.toCallPhone, { id }), '只有负责人或协助人可以处理该工单')
  await refused(namesake(api.getOrderAllPhone, { id }), '工单不存在')
  await refused(
    namesake(bindingNum, { businessId: id, businessType: 'VN_DERIVE_ISSUE', requesterType: 'TENANT' }),
    '工单不存在',
  )
  // Knowing the number already doesn't help a stranger: a search by it is refused in the same
  // words as the order itself.
  const { customerPhone: phone } = workOrders.get(id)!
  await refused(namesake(queryUserTruckList, { phone }), '工单不存在')
  await refused(
    wu(api.submitDepart, { id, issueId: id, replyType: 5, content: '已核实', attachments }),
    '工单不存在',
  )
  // Being the handler isn't enough either; the order's state must allow the closing.
  await refused(lin(api.applyClose, { id, unanimousStatus: 1 }), '该工单当前不能关闭')
})

test('a reporter evaluates his feedback once, after it was closed, as the form allows', async () => {
  const { solved } = feedbackStates
  // The feedback has to be solved but not yet confirmed, so that the first evaluation meets an
  // order that isn't closed.
  const [{ id }] = (await wu(getFeedBackList, { status: solved, ...page })).list!
  const value = { attitude: 5, technique: 4, timeliness: 3 }
  // Builds a valid form, of which a test replaces single fields. A refusal then has just one
  // possible cause.
  const evaluate = (change: Partial<Evaluation> = {}) =>
    wu(feedbackEvaluate, {
      issueId: id,
      content: '',
      value,
      attachment: { ...attachments, videoUrlList: [] },
      ...change,
    })
  const answer = () =>
    wu(feedbackReply, {
      issueId: id,
      customerName: wu.member.name,
      customerPhone: cast.stationManager.phone,
      content: '又出现了',
      attachment: { ...attachments, videoUrlList: [] },
    })
  await refused(evaluate(), '该工单还未关闭')
  // The confirmation closes the order. A second one is refused, and from here on an answer is too,
  // whereas an evaluation becomes possible.
  await wu(feedbackConfirm, { id })
  await refused(wu(feedbackConfirm, { id }), '状态已变化，请核对后再操作')
  await refused(answer(), '该工单已关闭')
  await refused(evaluate({ content: '好'.repeat(101) }), '评价内容不能超过100个字')
  await refused(evaluate({ value: { ...value, attitude: 6 } }), '评分有误')
  // Exactly 100 characters are still allowed. That this call succeeds also shows that the refused
  // forms before it haven't used up the one evaluation.
  await evaluate({ content: '好'.repeat(100) })
  await refused(evaluate(), '该工单已评价')
})

test('an appeal is decided by its leader, once, and its order then stands among those whose appeal has ended', async () => {
  // Status 0 asks for the pending appeals.
  const [{ id, issueId }] = (await zhao(api.appealList, { status: 0, ...page })).list
  const decision = { id, status: 1 as const, content: '' }
  await refused(namesake(api.putAppealDetails, decision), '申诉不存在')
  // One character over the limit. The refusal must leave the appeal pending, since the same appeal
  // is decided properly further down.
  await refused(
    zhao(api.putAppealDetails, { ...decision, content: '长'.repeat(201) }),
    '审核意见不能超过200个字',
  )
  // The phone has to listen before the decision is made. The push may arrive after the answer to
  // the request, hence the polling.
  const pushes = await phoneOf(lin)
  await zhao(api.putAppealDetails, decision)
  await expect.poll(() => pushes.at(-1)).toMatch(/^GD\d+ .+ 已通过$/)
  await refused(zhao(api.putAppealDetails, decision), '该申诉已审核')
  // The list's filter has numbers of its own: asked for 6, it returns an order whose status is 8.
  expect((await lin(api.myOrderList, { status: 6, ...page })).list[0]).toMatchObject({
    id: issueId,
    status: 8,
  })
})

test('an order whose appeal is refused waits for its handler again, who reads why, and is no later for it', async () => {
  const { id, code } = await about('咨询首保')
  const statement = { content: '客户已无异议，申请免责', attachments, isAppeal: true }
  await lin(api.submitSolution, { id, ...statement, leaderId: zhao.member.id })
  // Thirty hours pass before the leader decides. The last expectation of this test checks that
  // they don't make the order late.
  setClock(now() + 30 * 3_600_000)
  const appealId = appeals.only({ issueId: id }).id
  await zhao(api.putAppealDetails, { id: appealId, status: 2, content: '请继续联系' })
  // The title carries the leader's reason, so that the handler reads it in his to-dos without
  // opening the order.
  expect((await todosOf(lin, code)).map(one => one.title)).toEqual([
    '咨询首保里程和费用（申诉被驳回：请继续联系）',
  ])
  // A minute passes, so that the new solution is later than the refusal. The title then no longer
  // quotes the reason.
  setClock(now() + 60_000)
  await lin(api.submitSolution, { id, ...statement, isAppeal: false, leaderId: 0 })
  expect((await todosOf(lin, code)).map(one => one.title)).toEqual(['咨询首保里程和费用'])
  await lin(api.applyClose, { id, unanimousStatus: 1 })
  expect(await about('咨询首保')).toMatchObject({ status: 3 })
  expect(isClosedLate(workOrders.get(id)!)).toBe(false)
})

test('a solution that was given during an appeal waits for its reporter once that is refused', async () => {
  // The order needs a reporter, as somebody has to be there who can confirm the solution in the
  // app.
  const { id, code, reporterId } = workOrders.find(
    one => one.handlerId === lin.member.id && one.reporterId !== undefined && one.status === 1,
  )!
  const statement = { content: '已在新版本中修复', attachments }
  await lin(api.submitSolution, { id, ...statement, isAppeal: true, leaderId: zhao.member.id })
  // This solution is accepted although the appeal is pending. The order stays in appeal, and the
  // refusal below then finds it solved and not open.
  await lin(api.submitSolution, { id, ...statement, isAppeal: false })
  await zhao(api.putAppealDetails, { id: appeals.only({ issueId: id }).id, status: 2, content: '' })
  const reporter = person({ memberId: reporterId! })
  // After the refusal the next step is the reporter's, so the to-do is his, and the handler has
  // none.
  expect(await todosOf(reporter, code)).toMatchObject([{ bizTypeDesc: '反馈确认' }])
  expect(await todosOf(lin, code)).toEqual([])
})

test('an order whose solution does not hold is back with its handler, who reads what the reporter says', async () => {
  const [{ id, code }] = (await wu(getFeedBackList, { status: feedbackStates.solved, ...page })).list!
  const handler = person({ memberId: workOrders.get(id)!.handlerId })
  // While the solution waits for the reporter, the handler has nothing to do; the answer below
  // gives him the order back.
  expect(await todosOf(handler, code)).toEqual([])
  const pushes = await phoneOf(handler)
  setClock(now() + 60_000)
  const { customerName, customerPhone } = await wu(getOrderDetail, { id })
  await wu(feedbackReply, {
    issueId: id,
    customerName,
    customerPhone,
    content: '今早又出现了，请再看看',
    attachment: { ...attachments, videoUrlList: [] },
  })
  // Asked without a code, so the returned order must also be the first of all the handler's
  // to-dos.
  const [todo] = await todosOf(handler)
  expect(todo.title).toMatch(/（反馈人回复：今早又出现了，请再看看）$/)
  // Looks through all pushes and not just the last, so that other news in between doesn't matter.
  await expect.poll(() => pushes).toContain(`${code} ${customerName} 反馈人回复：今早又出现了，请再看看`)
})

/**
 * `wait` is in milliseconds from now. The default of one minute serves the tests in which only the
 * request itself matters, not the time gained.
 */
const askForTime = (who: typeof lin, id: number, wait = 60_000) =>
  who(api.delayClose, {
    id,
    delayCloseTime: now() + wait,
    delayContent: '配件还在运输的途中啊',
    attachments,
  })

const { open, solved, delayed, delayAsked } = api.issueStates
// A row holds the text that finds the order, its status while the request is pending, how the
// request ends, and the status after that. The first order is already solved and returns to that
// when nothing is granted. The one of the exclusive service stays open while the request is
// pending.
test.each([
  ['granted', '空调不制热', delayAsked, 'completion', delayed],
  ['refused', '空调不制热', delayAsked, 'reject', solved],
  ['taken back', '空调不制热', delayAsked, 'withdraw', solved],
  ['granted for the exclusive service', '密封条', open, 'completion', delayed],
] as const)('more time is asked for, and %s', async (_, text, meanwhile, end, status) => {
  const { id, code } = await about(text)
  // Asks for ten minutes more than the longest delay, which must still be accepted.
  await askForTime(lin, id, api.longestDelay + 600_000) // from a phone whose clock is fast
  expect((await about(text)).status).toBe(meanwhile)
  // Taking back is a call of the handler himself; the other two ends are decisions of the
  // approval, which is found by the order's code.
  if (end === 'withdraw') await lin(api.applyWithdraw, { id })
  else decideApproval(code, end, { comment: '已阅' })
  expect((await about(text)).status).toBe(status)
  // One minute after the usual time for closing has run out, counted from `committed`. Here
  // `closeTimeout` is 1 for an order that is still in time, which holds only where the delay was
  // granted.
  setClock(workOrders.get(id)!.committed + api.limits.closing + 60_000)
  expect((await lin(api.getIssueDetails, { id })).closeTimeout).toBe(Number(status === delayed))
})

/**
 * `who` goes away and `member` stands in for him. The start lies an hour back, so that the absence
 * is running at once; it ends `hours` from now, by default after one.
 */
const leaveTo = ({ member }: typeof lin, hours = 1, who = lin) =>
  who(addAuthorize, {
    startTime: timeText(now() - 3_600_000),
    endTime: timeText(now() + hours * 3_600_000),
    content: '休假',
    remark: '',
    authorizeAccountId: member.id,
    authorizeAccountName: '',
    authorizeAccountPhone: '',
  })

test('whoever stands in for a colleague has his orders among the to-dos, and those that he has closed in time also later', async () => {
  const { id, code } = await about('咨询首保')
  await leaveTo(wu)
  expect(await waitingFor(wu, code)).toEqual([['客服工单', '/svcdesk/myOrder/details']])
  await wu(api.applyClose, { id, unanimousStatus: 1 })
  setClock(now() + 20 * 60_000)
  await wu(api.toCallPhone, { id })
  const { list } = await lin(getAuthorize, page)
  await lin(closeAuthorize, { id: list.find(one => one.status === absenceStates.running)!.id })
  expect(await wu(api.getIssueDetails, { id })).toMatchObject({ status: 3, responseStatus: 1 })
  expect(await waitingFor(wu, (await about('无法上高压')).code)).toEqual([])
  // More than the planned hour has passed and the absence was ended before, yet the order that he
  // closed himself still opens for him.
  setClock(now() + 2 * 3_600_000)
  expect(await wu(api.getIssueDetails, { id })).toMatchObject({ status: 3 })
})

test('whoever is to stand in for somebody away hears so, and when that ends early', async () => {
  // The second argument chooses what is kept of a push. The payload is included here, because the
  // page to which the push leads is checked as well.
  const pushes = await phoneOf(wu, ({ content, payload }) => `${content} ${payload}`)
  await leaveTo(wu)
  await expect
    .poll(() => pushes.at(-1))
    .toMatch(/^林晓航请您在 [-\d: ]+ 至 [-\d: ]+ 协助处理工单 .*myOrder\/assist/)
  const { code } = await about('咨询首保')
  const found = await wu(api.assistList, { status: 0, ...page })
  expect(found.list.map(one => one.code)).toContain(code)
  const { list } = await lin(getAuthorize, page)
  await lin(closeAuthorize, { id: list.find(one => one.status === absenceStates.running)!.id })
  await expect.poll(() => pushes.at(-1)).toMatch(/^林晓航已终止 [-\d: ]+ 至 [-\d: ]+ 的授权/)
})

test('where the colleague is away too, the orders also wait for whoever stands in for him', async () => {
  const { id, code } = await about('咨询首保')
  // The three absences form a ring: Lin leaves to Wu, Wu to Zhao, and Zhao to Lin again.
  // `standInsOf` collects the members in a set, so it meets Lin a second time without starting
  // over.
  await leaveTo(wu)
  await leaveTo(zhao, 1, wu)
  await leaveTo(lin, 1, zhao)
  expect(await waitingFor(zhao, code)).toEqual([['客服工单', '/svcdesk/myOrder/details']])
  await lin(api.applyClose, { id, unanimousStatus: 1 })
  expect(await waitingFor(zhao, code, 'MY_ALL')).toEqual([]) // the closed order isn't among what Zhao has done
})

// The start is an hour ago. With -2 the end lies before the start; with -0.5 it lies after the
// start, but is half an hour past.
test('nobody gives out his orders for a time that has passed, or that ends before it begins', () =>
  Promise.all([-2, -0.5].map(hours => refused(leaveTo(wu, hours), '结束时间必须晚于开始时间和当前时间'))))

test('an order takes one request at a time', async () => {
  const { id } = await about('咨询首保')
  const statement = { content: '客户已无异议，申请免责', attachments, isAppeal: true }
  // A function, so that each use sends a new request.
  const appeal = () => lin(api.submitSolution, { id, ...statement, leaderId: zhao.member.id })
  await askForTime(lin, id)
  await refused(askForTime(lin, id), '已有延期申请在审批中')
  await refused(appeal(), '请先撤销延期申请')
  // Withdrawing clears the way for the appeal, and leaves nothing for a second withdrawal. The
  // rule works in both directions: during the appeal, more time can't be asked for either.
  await lin(api.applyWithdraw, { id })
  await refused(lin(api.applyWithdraw, { id }), '没有可撤销的申请')
  await appeal()
  await refused(appeal(), '该工单正在申诉中')
  await refused(askForTime(lin, id), '该工单正在申诉中')
})

test('an order goes only to colleagues, and is done with once it is closed', async () => {
  const { id } = await about('咨询首保')
  // Liu belongs to headquarters. Orders and absences alike go only to people of the caller's own
  // organisation, and an absence not to the caller himself.
  await refused(handTo(liu, id), '找不到该人员')
  await refused(leaveTo(liu), '找不到该人员')
  await refused(leaveTo(lin), '不能选择自己')
  await lin(api.applyClose, { id, unanimousStatus: 1 })
  // These are functions because a request starts when it is made. The loop sends one after the
  // other, each to the order that is already closed.
  const solve = () => lin(api.submitSolution, { id, content: '已电话说明', attachments, isAppeal: false })
  for (const change of [() => handTo(wu, id), solve, () => askForTime(lin, id)])
    await refused(change(), '该工单已关闭')
})

test('a second request for more time that is refused leaves the time that the first has brought', async () => {
  const { id, code } = await about('咨询首保')
  await askForTime(lin, id, api.longestDelay)
  decideApproval(code)
  // The second request is made while the extension from the first one is in force, and its refusal
  // must not take that away.
  await askForTime(lin, id, api.longestDelay)
  decideApproval(code, 'reject', { comment: '已延期过' })
  // An hour before the first extension runs out. The 1 means that the order is still in time.
  setClock(now() + api.longestDelay - 3_600_000)
  expect((await lin(api.getIssueDetails, { id })).closeTimeout).toBe(1)
})

test('a reporter reads what the service centre writes to him, not what its people write to each other', async () => {
  const clerk = person(cast.feedbackClerk)
  // One of Wu's own open feedbacks, so that he is the reporter who reads the messages below.
  const [{ id }] = (await wu(getFeedBackList, { status: feedbackStates.open, ...page })).list!
  await clerk(api.postSolution, { id, issueId: id, content: '请补充一张照片', attachments })
  await handTo(lin, id, clerk, '他总是说不清楚，请你来问')
  expect(await lin(api.getIssueDetails, { id })).toMatchObject({ currentOperatorId: lin.member.id })
  const { messages = [] } = await wu(getOrderDetail, { id })
  // Both the clerk's question and the transfer are recorded on the order, but the reporter gets
  // just the question. The remark about him in the transfer must not reach him.
  expect(messages.map(one => one.content)).toContain('请补充一张照片')
  expect(messages.filter(one => one.content.includes('转办'))).toEqual([])
})

test('only its receiver accepts a transfer, and only in time, of which its handler hears', async () => {
  const { id } = await about('咨询首保')
  await handTo(wu, id)
  // While the transfer waits, the order stands in the lists of both: of Lin, who still has it, and
  // of Wu, who may accept it.
  for (const who of [lin, wu]) {
    const { list } = await who(api.myOrderList, { status: 0, ...page })
    expect(list.map(one => one.id)).toContain(id)
  }
  await refused(lin(api.acceptTransmit, { id }), '没有待您接收的转办')
  // After fifteen minutes the transfer has lapsed. The order is with Lin again, who handles it and
  // hands it over once more below.
  setClock(now() + 15 * 60_000)
  await refused(wu(api.acceptTransmit, { id }), '转办已超时，工单已退回')

  await lin(api.toCallPhone, { id })
  await handTo(wu, id)
  const pushes = await phoneOf(lin)
  await wu(api.acceptTransmit, { id })
  await expect.poll(() => pushes.at(-1)).toMatch(/^GD\d+ .+ 已通过$/)
  // With the acceptance Lin loses the order altogether: to him it no longer exists.
  await refused(lin(api.applyClose, { id, unanimousStatus: 1 }), '工单不存在')
})

test('what the service system transfers to somebody away is accepted for him by whoever stands in', async () => {
  const { id, code } = await about('续航里程')
  // Lin is away and Zhao stands in, so the transfer to Lin shows up among Zhao's to-dos.
  await leaveTo(zhao)
  expect(await waitingFor(zhao, code)).toEqual([['工单转办', '/svcdesk/myOrder/details']])
  expect((await zhao(api.getIssueDetails, { id })).transmitStatus).toBe(api.transmitters.serviceSystem)
  await zhao(api.acceptTransmitService, { id })
  // Zhao accepts in Lin's place, but the order becomes Lin's. Zhao then has it as an ordinary
  // order, because he is still standing in.
  expect(await lin(api.getIssueDetails, { id })).toMatchObject({ currentOperatorId: lin.member.id })
  expect(await waitingFor(zhao, code)).toEqual([['客服工单', '/svcdesk/myOrder/details']])
  // The accepted transfer remains among the finished to-dos, without a link to a page.
  expect(await waitingFor(zhao, code, 'MY_FINISH')).toEqual([['工单转办', undefined]])
})

test("whoever hands over a colleague's order hears how that has ended, and the colleague that it is gone", async () => {
  const { id } = await about('方向跑偏')
  const pushes = await phoneOf(han)
  const { code, customerName } = workOrders.get(id)!
  // Han hands over an order that is Lin's, so two people want to know the end: Han as the sender
  // and Lin as the handler.
  const handOver = () => handTo(wu, id, han)
  await handOver()
  await wu(api.rejectTransmit, { id, reason: '工位已满' })
  const { replyList } = await lin(api.getIssueDetails, { id })
  // The transfer and its refusal are both added to the talk, in this order, for the handler to
  // read.
  expect(replyList.slice(-2).map(one => one.content)).toEqual([
    `转办给${wu.member.name}：一二三四五六七八九十`,
    '驳回转办：工位已满',
  ])
  await expect.poll(() => pushes.at(-1)).toBe(`${code} ${customerName} 被驳回：工位已满`)
  const title = async () => (await todosOf(lin, code))[0].title
  expect(await title()).toMatch(/（转办被驳回：工位已满）$/)
  await handOver()
  setClock(now() + 15 * 60_000)
  // This call has nothing to do with the order. It is made after the time has run out, and the
  // push expected below is about the lapse.
  await wu(api.getAppealLeaders)
  await expect.poll(() => pushes.at(-1)).toBe(`${code} ${customerName} 无人接收，已退回`)
  // The lapse of the second transfer takes the place of the first one's refusal in the title.
  expect(await title()).not.toContain('驳回')
  const talk = (await lin(api.getIssueDetails, { id })).replyList
  // The reply about the lapse is under the name of Wu, who let the time pass, not of Han, who sent
  // the order.
  expect(talk.at(-1)).toMatchObject({ replierName: wu.member.name, content: '超时未接收转办，已退回' })

  const handlers = await phoneOf(lin)
  await handOver()
  await wu(api.acceptTransmit, { id })
  await expect
    .poll(() => [pushes, handlers].map(one => one.at(-1)!.endsWith(' 已通过')))
    .toEqual([true, true])
})

// The last value tells whether the receiver has to accept. An order of the hotline waits for that;
// one of the exclusive service changes hands at once.
test.each([
  ['of the hotline', '空调不制热', true],
  ['of the exclusive service', '密封条', false],
])(
  'whoever takes over an order %s has it from then on, without what a colleague was refused',
  async (_, text, mustAccept) => {
    const { id, code } = await about(text)
    await askForTime(lin, id)
    decideApproval(code, 'reject', { comment: '请先联系客户' })
    expect((await todosOf(lin, code))[0].title).toContain('请先联系客户')
    // Separates the refusal from the takeover by a minute, so that the time expected below can
    // only be that of the takeover.
    setClock(now() + 60_000)
    await handTo(wu, id)
    if (mustAccept) await wu(api.acceptTransmit, { id })
    // The to-dos show no seconds, so the last three characters are cut off.
    const submitTime = nowText().slice(0, -3)
    // The title is the bare content again: the comment on the former handler's request is none of
    // the new one's business.
    expect(await todosOf(wu, code)).toMatchObject([{ title: workOrders.get(id)!.content, submitTime }])
  },
)

test('whoever has asked for more time hears that a colleague has closed the order instead', async () => {
  const { id } = await about('密封条')
  await askForTime(lin, id)
  await leaveTo(han)
  const pushes = await phoneOf(lin)
  await han(api.applyClose, { id, unanimousStatus: 1 })
  await expect.poll(() => pushes.at(-1)).toMatch(/^工单延期关闭 GD\d+ .+ 已结束：韩雪已关闭工单$/)
})

test('how a request for more time has ended is heard by all who go on with the order, also while whoever asked is away', async () => {
  const { id, code } = await about('密封条')
  await askForTime(lin, id)
  await leaveTo(han)
  const [handlers, standIns] = [await phoneOf(lin), await phoneOf(han)]
  // Keeps the pushes about this order and takes the last part of each text, after the final space,
  // which is how the request ended.
  const told = (phone: string[]) => phone.filter(one => one.includes(code)).map(one => one.split(' ').at(-1))
  decideApproval(code, 'reject', { comment: '请先联系客户' })
  await expect.poll(() => told(standIns)).toEqual(['被驳回：请先联系客户'])
  await askForTime(han, id)
  decideApproval(code, 'completion', { comment: '同意' })
  await expect
    .poll(() => [handlers, standIns].map(told))
    .toEqual([
      ['被驳回：请先联系客户', '已通过'],
      ['被驳回：请先联系客户', '已通过'],
    ])
})

test('an appeal to a leader who is away is also decided by whoever stands in for him, but not by its writer', async () => {
  const [{ id, issueId }] = (await zhao(api.appealList, { status: 0, ...page })).list
  const { code } = workOrders.get(issueId)!
  const decision = { id, status: 2 as const, content: '' }
  await leaveTo(lin, 1, zhao)
  // Lin stands in for Zhao, but wrote this appeal himself. For him as a decider it doesn't exist.
  await refused(lin(api.putAppealDetails, decision), '申诉不存在')
  await leaveTo(han, 1, zhao)
  expect(await waitingFor(han, code)).toEqual([['工单申诉', '/svcdesk/appeal/details']])
  await han(api.putAppealDetails, decision)
  expect(await waitingFor(zhao, code)).toEqual([])
})

test('whoever has appealed as a stand-in hears the end, which leads to what he may read by then', async () => {
  const { id } = await about('咨询首保')
  await leaveTo(han)
  const [{ id: leaderId }] = await han(api.getAppealLeaders)
  await han(api.submitSolution, { id, isAppeal: true, leaderId, content: '客户无法联系', attachments })
  const leads = await phoneOf(han, ({ payload = '' }) => payload)
  // The absence lasted one hour, so Han no longer stands in when the decision falls. The push
  // therefore leads to the list of orders, not to the order's details.
  setClock(now() + 2 * 3_600_000)
  const { id: appealId } = appeals.where('issueId', id).at(-1)!
  // The leader is whoever the server named first, so his caller is made from the id.
  await person({ memberId: leaderId })(api.putAppealDetails, { id: appealId, status: 2, content: '' })
  await expect.poll(() => leads.at(-1)).toContain('"path":"/svcdesk/myOrder/index"')
})

test('among the to-dos of a stand-in each tells whose it is', async () => {
  const titles = async (who: typeof lin) =>
    (await todosOf(who))
      .filter(one => /^(客服工单|工单转办|专属)/.test(one.bizTypeDesc))
      .map(one => one.title)
  // Both lists are read before the absence begins, since they are what the combined list is
  // compared with.
  const [his, own] = [await titles(lin), await titles(wu)]
  await leaveTo(wu)
  // Wu keeps his own titles as they were, and those from Lin are followed by Lin's name. Both
  // sides are sorted, because the order of the to-dos isn't the point here.
  expect((await titles(wu)).toSorted()).toEqual([...own, ...his.map(one => `${one}（林晓航）`)].toSorted())
})

test('a colleague also talks to the customers of somebody away', async () => {
  const [{ businessId: id, businessNo }] = (await lin(exclusiveServiceList, { state: 1, ...page })).list
  const found = async () => (await han(exclusiveServiceList, page)).list.some(one => one.businessId === id)
  // Before the absence Han finds the customer neither in the list nor among the to-dos, so what
  // follows is due to standing in.
  expect([await found(), await waitingFor(han, businessNo)]).toEqual([false, []])
  await leaveTo(han)
  expect(await waitingFor(han, businessNo)).toEqual([['专属服务', '/svcdesk/exclusive/service/detail']])
  await han(postExclusiveServiceUpdateState, { id, state: 3 })
  expect(await waitingFor(han, businessNo)).toEqual([])
  setClock(now() + 2 * 3_600_000)
  // The absence is over by now. The customer stays in Han's list because Han has talked to him.
  expect(await found()).toBe(true)
})

/**
 * Reduces the to-dos to their kind and their page without the query. The tests above can use this
 * constant, as they run after the whole module has been loaded.
 */
const waitingFor = async (who: typeof lin, condition: string, queryType?: TodoQueryType) =>
  (await todosOf(who, condition, queryType)).map(({ bizTypeDesc, appUrl }) => [
    bizTypeDesc,
    appUrl?.split('?')[0],
  ])

test('an order stands in the to-dos of whoever has to act next', async () => {
  const { id, code } = await about('转向助力泵')
  // The order waits for others at this point: for the decision about more time and for the answer
  // of a department. Both are up to Zhao, so Lin has no to-do.
  expect(await waitingFor(lin, code)).toEqual([])
  expect(await waitingFor(zhao, code)).toEqual([
    ['工单延期关闭', '/svcdesk/myOrder/details'],
    ['部门反馈', '/svcdesk/feedback/details'],
  ])

  decideApproval(code, 'completion', { comment: '同意' })
  await zhao(api.submitDepart, { id, issueId: id, replyType: 5, content: '已催货', attachments })
  expect(await waitingFor(zhao, code)).toEqual([])
  expect(await waitingFor(zhao, code, 'MY_FINISH')).toHaveLength(2)
  // With both of Zhao's tasks done, the next step is Lin's again.
  expect(await waitingFor(lin, code)).toEqual([['客服工单', '/svcdesk/myOrder/details']])

  await lin(api.applyClose, { id, unanimousStatus: 1 })
  expect(await waitingFor(lin, code)).toEqual([])
})

test('a customer who has phoned confirms nothing in the app: his solved order waits until its handler closes it', async () => {
  const { id, code } = await about('空调不制热')
  // Compare the order with a reporter above, whose solution gave the reporter a to-do. Here the
  // solved order stays with its handler.
  expect(await waitingFor(lin, code)).toEqual([['客服工单', '/svcdesk/myOrder/details']])
  await lin(api.applyClose, { id, unanimousStatus: 1 })
  expect(await waitingFor(lin, code)).toEqual([])
})

test('a return visit is a to-do from its planned day', async () => {
  // The planned visits come in the order in which they are due, so the last one lies furthest
  // ahead and isn't a to-do yet.
  const { visitNo } = (await lin(returnVisitList, { state: 1, ...page })).list.at(-1)!
  expect(await waitingFor(lin, visitNo)).toEqual([])
  setClock(now() + 5 * 86_400_000)
  expect(await waitingFor(person(cast.serviceAdvisor), visitNo)).toEqual([
    ['专属回访', '/svcdesk/exclusive/back/detail'],
  ])
})

test('a count of the problem report equals the rows behind it', async () => {
  // The period is wide enough for all the demo data up to today, and the same one is used for the
  // count and for the rows.
  const days = { startTime: '2020-01-01', endTime: nowText().slice(0, 10) }
  const [{ deptId, totalCount }] = await lin(getStatisticsToApp, { ...days, deptId: '' })
  const { list } = await lin(getReportToApp, { ...days, deptId, ...page })
  expect(list).toHaveLength(Number(totalCount))
  // The report lists the problem types as numbers, and one feedback can have several.
  expect(list.find(one => one.remark === '维修后异响仍未消除')?.problemType).toEqual([0, 1, 2])
})

test('whoever runs a station appeals to headquarters, not to those whom he leads', async () => {
  const leaders = await wu(api.getAppealLeaders)
  // Headquarters is the single choice for a station manager, since `judgesOf` passes over the
  // leaders of his own station.
  expect(leaders.map(one => one.id)).toEqual([liu.member.id])
  // Inserts an order for Wu directly, so that the person who runs the station is also the handler
  // who appeals.
  const people = { handlerId: wu.member.id, customerName: '', customerPhone: '' }
  const { id, code } = workOrders.insert(
    newWorkOrder({ ...people, content: '异响', terminalId: api.terminals.hotline, issueTypeId: 1 }),
  )
  const statement = { content: '已联系客户，并远程处理完成', attachments }
  await wu(api.submitSolution, { ...statement, id, isAppeal: true, leaderId: leaders[0].id })
  expect(await waitingFor(liu, code)).toEqual([['工单申诉', '/svcdesk/appeal/details']])
})

test('no order is closed late because its reporter or a leader took his time, and the reporter hears of each end', async () => {
  // Starts from fresh demo data, so that the changes of earlier tests can't disturb the times and
  // pushes.
  seedAll()
  const start = now()
  // Three orders for the three ways to end: the first is solved and confirmed by the reporter, the
  // second is closed by an appeal, the third by its handler.
  const ids = ['打印页面显示空白', '退出后无法重新登录', '列表加载缓慢'].map(content => {
    const about = {
      content,
      terminalId: api.terminals.app,
      issueTypeId: 1,
      customerName: '',
      customerPhone: '',
    }
    const people = { handlerId: lin.member.id, reporterId: wu.member.id }
    return workOrders.insert(newWorkOrder({ ...about, ...people })).id
  })
  const [{ id: leaderId }] = await lin(api.getAppealLeaders)
  const statement = { content: '已联系客户，并远程处理完成', attachments }
  await lin(api.submitSolution, { ...statement, id: ids[0], isAppeal: false })
  await lin(api.submitSolution, { ...statement, id: ids[1], isAppeal: true, leaderId })
  const pushes = await phoneOf(wu)
  await lin(api.applyClose, { id: ids[2], unanimousStatus: 1 })
  await expect.poll(() => pushes.at(-1)).toBe('已关闭：列表加载缓慢')
  // The reporter and the leader act only after thirty hours. All three orders must still count as
  // closed in time, since the handler had done his part before.
  setClock(start + 30 * 3_600_000)
  await wu(feedbackConfirm, { id: ids[0] })
  const { id } = appeals.only({ issueId: ids[1] })
  await person({ memberId: leaderId })(api.putAppealDetails, { id, status: 1, content: '' })
  await expect.poll(() => pushes.at(-1)).toBe('已关闭：退出后无法重新登录')
  expect(ids.map(id => isClosedLate(workOrders.get(id)!))).toEqual([false, false, false])

  const order = workOrders.get(ids[0])!
  // A message that arrives after the closing must not change the time at which the finished to-do
  // is listed.
  addReply(order, api.replyTypes.message, { content: '预约单已取消' }, wu)
  const [todo] = await todosOf(wu, order.code, 'MY_FINISH')
  // The to-do's time has fewer characters than the full text, so both are compared in the shorter
  // length.
  expect(todo.submitTime).toBe(timeText(order.closed!).slice(0, todo.submitTime.length))
})

test('a visit is closed only after a call, and plans one next visit however often it is recorded, none in the past', async () => {
  const { list, total } = await lin(returnVisitList, page)
  // The parameter chooses a visit by its present state; the `state` in the form is the one that is
  // recorded. The planned time lies in the past on purpose.
  const record = (state: number) =>
    lin(closeOrderApi, {
      id: list.find(one => one.state === state)!.visitId,
      isBack: true,
      commentFlag: 2,
      commentContent: '',
      serviceProblem: '异响',
      state: 2,
      nextVisitFlag: 1,
      nextVisitTime: '2020-01-01 23:30:00',
      nextVisitReason: '复查',
    })
  // A visit in state 1 hasn't been called yet, while one in state 2 has.
  await refused(record(1), '请先呼叫客户')
  await record(2)
  // Records the same visit again. Together both calls may add one next visit, so the total grows
  // by 1 and not by 2.
  await record(2)
  const after = await lin(returnVisitList, page)
  expect(after.total).toBe(total + 1)
  // The answer doesn't name the new visit, so it is found as the one whose id wasn't there before.
  // Its past date has become today.
  const known = list.map(one => one.visitId)
  expect(after.list.find(one => !known.includes(one.visitId))!.planVisitTime).toContain(
    nowText().slice(0, 10),
  )
})

test('the next visit is due at the hour to which the customer has agreed', async () => {
  const { list } = await lin(returnVisitList, page)
  const nextVisitTime = timeText(now() + 3_600_000)
  await lin(closeOrderApi, {
    id: list.find(one => one.state === 2)!.visitId,
    isBack: true,
    commentFlag: 1,
    commentContent: '',
    serviceProblem: '',
    state: 3,
    nextVisitFlag: 1,
    nextVisitTime,
    nextVisitReason: '客户在开会',
  })
  // Finds the new visit by its exact time, which also proves that the hour was kept and not just
  // the day.
  const next = async () =>
    (await lin(returnVisitList, { state: 1, ...page })).list.find(one => one.nextVisitTime === nextVisitTime)
  expect(await next()).toMatchObject({
    nextVisitReason: '客户在开会',
    overTimeFlag: overTimeFlags.soonOverdue,
  })
  // Two hours later the agreed hour has passed, and the visit turns from soon overdue to overdue.
  setClock(now() + 2 * 3_600_000)
  expect((await next())?.overTimeFlag).toBe(overTimeFlags.overdue)
})

test("a customer's request counts at home, also for somebody without return visits", async () => {
  expect(await han(statisticsInfo)).toEqual({})
  // Copies an existing record for Han, who then has one pending request but still no return visit.
  serviceRecords.insert({ ...serviceRecords.all()[0], memberId: han.member.id })
  expect(await han(statisticsInfo)).toMatchObject({ pendingNum: 1, totalVisitNum: 0 })
})

test('what waits is listed in the order in which it is due, all else from the latest on', async () => {
  const visitsAt = async (state: number) =>
    (await lin(returnVisitList, { state, ...page })).list.map(one => one.planVisitTime)
  // State 1 is what still waits and must rise in time; state 3 is done and must fall.
  const [due, done] = [await visitsAt(1), await visitsAt(3)]
  const reserved = (await wu(appointmentorderList, { statusCode: 1, ...page })).list.map(
    one => one.reserveTime,
  )
  const { id } = await about('咨询首保')
  // Gives this order a very near deadline. The list must go by creation all the same, which an
  // order by deadline would break.
  workOrders.update(id, { committed: now() + 60_000 })
  const orders = (await lin(api.myOrderList, { status: 0, ...page })).list.map(one => one.createTime)
  // The times are texts that begin with the year, so sorting them as text sorts them by time.
  for (const times of [due, reserved]) expect(times).toEqual(times.toSorted())
  for (const times of [done, orders]) expect(times).toEqual(times.toSorted().toReversed())
})

test('the next reservation stands first, above those whose customers never came', async () => {
  const days = async () =>
    (await wu(appointmentorderList, { statusCode: 1, ...page })).list.map(one => one.reserveTime)
  const [first, ...further] = await days()
  // Moves to ten o'clock on the day of the second reservation, so that the first one lies in the
  // past without having been used.
  setClock(dayjs(further[0]).hour(10).valueOf())
  // The missed reservation moves behind all that are still to come, whose own order stays the
  // same.
  expect(await days()).toEqual([...further, first])
})

test('whoever comes back after a week finds the calls that are overdue among those of today', async () => {
  seedAll()
  // After seven days each planned visit of the demo data has passed its day, so the calls for
  // today and the overdue ones are both equal to the total.
  setClock(now() + 7 * 86_400_000)
  const { total } = await lin(returnVisitList, { state: 1, ...page })
  expect(total).toBeGreaterThan(0)
  expect(await lin(statisticsInfo)).toMatchObject({ todayToVisitNum: total, noVisitNum: total })
})

test('whoever was away reads who has called his customer meanwhile', async () => {
  const [{ visitId }] = (await lin(returnVisitList, { state: 1, ...page })).list
  await leaveTo(han)
  await han(soonCall, { businessId: visitId, businessType: 'VN_VISIT', requesterType: 'TENANT' })
  // Lin calls after Han. His own page still names Han, since his own call is no news to him.
  await lin(soonCall, { businessId: visitId, businessType: 'VN_VISIT', requesterType: 'TENANT' })
  expect((await lin(visitDetail, { id: visitId })).callerName).toBe('韩雪')
})

test("a customer's next talk can be overdue as the first one", async () => {
  // Reads the first row anew each time. The expectations thus check that the same customer stays
  // on top as well as his flag.
  const first = async () => (await lin(exclusiveServiceList, page)).list[0]
  const { businessId: id } = await first()
  const record = (nextVisitFlag: 0 | 1) =>
    lin(closeOrderApi, {
      id,
      isBack: false,
      commentFlag: 1,
      commentContent: '',
      serviceProblem: '',
      state: '',
      nextVisitFlag,
      nextVisitTime: timeText(now() + 3_600_000),
      nextVisitReason: '等配件到货',
    })
  // Plans the next talk for an hour from now, which is soon overdue at once and overdue three
  // hours later.
  await record(1)
  expect(await first()).toMatchObject({ businessId: id, overTimeFlag: overTimeFlags.soonOverdue })
  setClock(now() + 3 * 3_600_000)
  expect(await first()).toMatchObject({ businessId: id, overTimeFlag: overTimeFlags.overdue })
  // Recording a talk without a next one clears the deadline, so the customer is in time again.
  await record(0)
  expect(await first()).toMatchObject({ businessId: id, overTimeFlag: overTimeFlags.inTime })
})

test('only its station turns a reservation into a repair, once, and its crew reads what is to be done', async () => {
  const [{ id, faultItems, faultDescription }] = (await wu(appointmentorderList, { statusCode: 1, ...page }))
    .list
  await refused(liu(updateAppointment, { id, type: 1 }), '您没有转服务工单的权限')
  await wu(updateAppointment, { id, type: 1 })
  const { workOrderId } = await wu(getAppointmentDetail, { id })
  // The text for the crew joins the reservation's fault items and its description.
  expect(serviceOrders.get(workOrderId)!.techDesc).toBe(`${faultItems}：${faultDescription}`)
  await refused(wu(updateAppointment, { id, type: 1 }), '该预约单已处理')

  const truckVin = demoVin(7104)
  // The truck is changed on the repair, and the reservation must show it too, with the plate that
  // belongs to the new VIN.
  await wu(updateServiceOrderVin, { workOrderId: workOrderId!, truckVin })
  const { plate: truckPlate } = truckWithVin(truckVin)!
  expect(await wu(getAppointmentDetail, { id })).toMatchObject({ truckVin, truckPlate })

  // Sets the end of the repair directly, without the request and its approval. The reservation
  // reads as canceled, and with an empty description the reason is the text of the chosen option.
  serviceOrders.update(workOrderId!, { status: 'ABNORMAL_FINISH', abnormalOption: '2', abnormalDesc: '' })
  const { status, cancelReason } = await wu(getAppointmentDetail, { id })
  expect([status, cancelReason]).toEqual(['CANCELED', '无法联系客户'])
})

test('a reservation still opens after its repair has gone to another station, and links to none', async () => {
  const [{ id }] = (await wu(appointmentorderList, { statusCode: 1, ...page })).list
  await wu(updateAppointment, { id, type: 1 })
  const { workOrderId, workOrderNo } = await wu(getAppointmentDetail, { id })
  // Moves the repair away directly. Wu can still read its number in the reservation, but the id
  // that would link to it is gone.
  serviceOrders.update(workOrderId!, { orgId: orgs.socialStation.id })
  const left = await wu(getAppointmentDetail, { id })
  expect([left.workOrderId, left.workOrderNo]).toEqual([undefined, workOrderNo])
})

/** Lin calls a customer, and then asks a station to expect his truck today, or to repair it. */
async function issue(issueId: number, type: ServiceRequest['type'], remark = '') {
  // Only a reservation has a date; a repair is sent with an empty one.
  const date = type === requestTypes.reservation ? today() : ''
  const place = { serviceStationId: wu.member.orgId, truckVin: demoVin(7104) }
  const wish = { issueId, type, maintain: 1, date, ...place, remark }
  // The call comes first, as the answer of the agent to the customer, and the request to the
  // station follows. The order's last reply then holds the number of what was issued.
  await lin(api.toCallPhone, { id: issueId })
  await lin(issueServiceOrder, wish)
  return { wish, issuedNo: workOrders.get(issueId)!.replies.at(-1)!.issuedNo! }
}

test('the service centre hears why a station has given up a reservation that it had made, and so does a stand-in', async () => {
  const { id } = await about('咨询首保')
  const { issuedNo } = await issue(id, requestTypes.reservation)
  await lin(api.applyClose, { id, unanimousStatus: 1 })
  setClock(now() + 2 * 3_600_000)
  // Lin's absence begins after the reservation was issued, and the order is closed by then. The
  // news must reach Lin and Han nonetheless.
  await leaveTo(han)
  const phones = [await phoneOf(lin), await phoneOf(han)]
  const { list } = await wu(appointmentorderList, { statusCode: 1, ...page })
  const made = list.find(one => one.orderNo === issuedNo)!
  await wu(updateAppointment, { id: made.id, type: 3, cancelReason: '缺配件' })
  const news = `预约单 ${issuedNo} 异常完工：缺配件`
  for (const pushes of phones) await expect.poll(() => pushes.at(-1)).toMatch(news)
  const { assistorId, replyList } = await han(api.getIssueDetails, { id })
  // The news is also kept in the order, which Han can open because he assists with it.
  expect([assistorId, replyList.at(-1)!.content]).toEqual([han.member.id, news])
})

test('the service centre hears why a repair that it had issued is given up', async () => {
  const { id } = await about('咨询首保')
  const { issuedNo: orderNo } = await issue(id, requestTypes.serviceOrder)
  const repair = serviceOrders.only({ orderNo })
  const crew = { workerIdList: [wu.member.userId] }
  const dispatches = [{ ...crew, dispatcherId: wu.member.id, time: nowText() }]
  // Puts the repair into the hands of a crew directly, with Wu as its worker, so that he can
  // report that it can't be finished.
  serviceOrders.update(repair.id, { status: 'DISPATCHED', ...crew, dispatches })
  const pushes = await phoneOf(lin)
  await wu(submitAbnorm, { workOrderId: repair.id, abnormalOption: '1', abnormalDesc: '没有配件' })
  decideApproval(`${orderNo} 异常完工`)
  // The middle of the pattern leaves room for the text of the chosen option; the end must be the
  // station's own description.
  await expect.poll(() => pushes.at(-1)).toMatch(new RegExp(`服务工单 ${orderNo} 异常完工：.+，没有配件$`))
  expect(pushes.at(-1)).toMatch((await lin(api.getIssueDetails, { id })).replyList.at(-1)!.content)
})

test('a call tells where its reservation was moved to, and that its repair is done', async () => {
  const { id } = await about('咨询首保')
  const { id: socialId, name } = orgs.socialStation
  const { wish } = await issue(id, requestTypes.reservation)
  const [{ id: reservationId, orderNo }] = (await wu(appointmentorderList, { statusCode: 1, ...page })).list
  const made = nowText()
  setClock(now() + 3_600_000)
  const moved = { ...wish, issueId: reservationId, date: inDays(1), serviceStationId: socialId }
  await wu(changeAppointment, moved)
  // The same person as `wu`, but at the station to which the reservation moves.
  const social = person(at(cast.stationManager, orgs.socialStation))
  const [todo] = await todosOf(social, orderNo)
  // The reservation was moved an hour after it was made, and the new station's to-do must carry
  // the later time. Both are texts in the same format, so they compare by time.
  expect(todo.submitTime > made).toBe(true)
  await social(changeAppointment, { ...moved, remark: '带上保养手册' })
  const times = { startTime: `${today()} 08:00:00`, endTime: `${today()} 09:00:00` }
  await social(updateAppointment, { id: reservationId, type: 4, finishType: 1, ...times })
  // Reads the talk of the order from which the reservation came: it tells of the move and then of
  // the finished repair.
  const { replyList } = await lin(api.getIssueDetails, { id })
  expect(replyList.slice(-2).map(one => one.content)).toEqual([
    `预约单 ${orderNo} 已改为${name}，${inDays(1)} 到店`,
    `预约单 ${orderNo} 已完工`,
  ])
})

test('a station reads what the customer has reported beside what the agent adds, who hears when it hands the repair on', async () => {
  const { id, content } = await about('咨询首保')
  const remark = '车停在高速服务区'
  const { issuedNo } = await issue(id, requestTypes.serviceOrder, remark)
  const repair = serviceOrders.only({ orderNo: issuedNo })
  // What the customer reported comes first, and the agent's remark follows after the colon.
  expect(repair.techDesc).toBe(`${content}：${remark}`)
  const pushes = await phoneOf(lin)
  const { id: otherId, name } = orgs.socialStation
  const transfer = { workOrderId: repair.id, serviceStationId: otherId, type: repair.type }
  await wu(transWorkOrder, { ...transfer, changeReason: '夜班无人' })
  // The same sentence must arrive as a push and stand as the last reply of the order.
  const news = `服务工单 ${issuedNo} 已转派给${name}`
  await expect.poll(() => pushes.at(-1)).toMatch(news)
  expect((await lin(api.getIssueDetails, { id })).replyList.at(-1)!.content).toBe(news)
})

test('a reservation moves to today at the earliest', async () => {
  const [{ id, serviceStationId, truckVin }] = (await wu(appointmentorderList, { statusCode: 1, ...page }))
    .list
  // Varies the date alone and keeps station and truck, so that the refusal can only come from the
  // date.
  const change = (date: string) =>
    wu(changeAppointment, { issueId: id, type: 2, maintain: 2, date, serviceStationId, truckVin, remark: '' })
  await refused(change('2020-01-01'), '预约日期不能早于今天')
  const today = nowText().slice(0, 10)
  // Today is the earliest date allowed. The list then shows the new date together with the changed
  // kind of service.
  await change(today)
  expect((await wu(appointmentorderList, page)).list[0]).toMatchObject({ reserveTime: today, serviceType: 2 })
})

test("a code's visitor comes first and enters once; the last one completes the booking", async () => {
  // Needs a booking with three visitors of whom none has entered, since the test goes through the
  // states from the first to the last.
  const { visitNo } = (await liu(travelSingleVistors, { currentTime: nowText() })).list.find(
    one => one.noCheckNum === 3,
  )!
  const { id, visitorList = [] } = await liu(getTravelOrderByVisitNo, { visitNo })
  await refused(liu(getTravelOrderDetail, { id: String(id), code: 'guessed' }), '无效的门票二维码')
  // Opened with the third visitor's code, the same booking lists that visitor first.
  expect(
    (await liu(getTravelOrderDetail, { id: String(id), code: visitorList[2].visitCode })).visitorList![0],
  ).toEqual(visitorList[2])
  await refused(liu(checkTravelOrder, { ...visitorList[0], visitCode: 'guessed' }), '无效的门票')
  // Changes the status directly, to canceled and then back, so that the refusal is due to nothing
  // else about the ticket.
  bookings.update(id, { status: TickStatus.Cancel })
  await refused(liu(checkTravelOrder, visitorList[0]), '该预约单当前不能检票')
  bookings.update(id, { status: TickStatus.DUse })
  // The visitors enter one after the other, and the last of them completes the booking, which the
  // status at the end shows.
  for (const visitor of visitorList) await liu(checkTravelOrder, visitor)
  await refused(liu(checkTravelOrder, visitorList[0]), '该票已被检过')
  expect((await liu(getTravelOrderByVisitNo, { visitNo })).status).toBe(30)
})

test('a ticket admits on its own day only', async () => {
  const dayAfter = (days: number) => dayjs(now()).add(days, 'day')
  // Takes a ticket for tomorrow, which is too early today. The message names the day for which it
  // is valid.
  const tomorrow = dayAfter(1).format('YYYY-MM-DD')
  const [{ visitNo }] = (await liu(travelSingleVistors, { currentTime: tomorrow })).list
  const [visitor] = (await liu(getTravelOrderByVisitNo, { visitNo })).visitorList!
  await refused(liu(checkTravelOrder, visitor), `该票仅限${tomorrow}当日使用`)
  // Two days on from the start is one day after the ticket's date, so the same ticket is now too
  // late.
  setClock(+dayAfter(2))
  await refused(liu(checkTravelOrder, visitor), '该票已过期')
  // The visitor's own status also reads as expired, though nobody has changed it by a call.
  expect((await liu(getTravelOrderByVisitNo, { visitNo })).visitorList![0].status).toBe(VisitorStatus.GQ)
})
