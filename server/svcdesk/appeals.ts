import * as api from '@/api/svcdesk/workOrders'
import { centreStaff, issueStates, longestTexts, replyTypes } from '@/api/svcdesk/workOrders'
import { now, timeText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { nameOf } from '@server/core/people'
import { pushOutcome } from '@server/core/push'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { actingFor, judgesOf } from './authorizations'
import { userOf } from './views'
import { titleOf, type Appeal } from './kinds'
import {
  addReply,
  appeals,
  decidersOf,
  isSolved,
  orderInWork,
  pageFor,
  pendingDelay,
  seenWorkOrders,
  tellReporter,
  workOrders,
} from './workOrders'

serve(api.getAppealLeaders, centreStaff, (_, { member }) =>
  judgesOf(member).map(({ id, name, position }) => ({ id, label: `${name}（${position}）` })),
)

serve(api.submitSolution, centreStaff, ({ id, isAppeal, leaderId = 0, ...statement }, call) => {
  const order = orderInWork(id, call)
  // During an appeal a plain solution is still accepted; a second appeal is not.
  const isInAppeal = order.status === issueStates.inAppeal
  refuseWrong([
    [!statement.content.trim(), '请输入描述内容'],
    [statement.content.length > longestTexts.solution, `描述内容不能超过${longestTexts.solution}个字`],
    [pendingDelay(order), '请先撤销延期申请'],
    [isAppeal && isInAppeal, '该工单正在申诉中'],
    [isAppeal && !judgesOf(call.member).some(one => one.id === leaderId), '请选择审批领导'],
  ])
  // The reply has to exist first, as the appeal stores its id.
  const replyId = addReply(order, isAppeal ? replyTypes.appeal : replyTypes.solution, statement, call)
  if (isAppeal)
    appeals.insert({
      issueId: id,
      replyId,
      leaderId,
      status: api.appealStates.pending,
      opinion: '',
      created: now(),
    })
  // A solution given during an appeal leaves the order in appeal. Its effect comes with a refusal,
  // when `isSolved` leads to `solved` instead of `open`.
  workOrders.update(id, { status: isAppeal || isInAppeal ? issueStates.inAppeal : issueStates.solved })
})

const shownTo =
  (call: Call) =>
  (appeal: Stored<Appeal>): api.AppealApproval => {
    // `decided` is missing while the appeal is pending, and its creation then serves as the time
    // of the last change.
    const { id, issueId, replyId, status, opinion, created, decided } = appeal
    // A stand-in of the leader counts as the approver, so that the page lets him decide.
    const leaderId = decidersOf(appeal).find(one => one === call.member.id) ?? appeal.leaderId
    const { code, content } = workOrders.get(issueId)!
    return {
      id,
      issueId,
      replyId,
      code,
      issueContent: content,
      createTime: timeText(created),
      modifyTime: timeText(decided ?? created),
      approvalAccountId: leaderId,
      approvalAccountName: nameOf(leaderId),
      accountAvatar: userOf(leaderId).avatar,
      status,
      content: opinion,
    }
  }

const mine = visible(appeals, '申诉', (one, { member }) => decidersOf(one).includes(member.id))
function appealsOf(issueId: number, call: Call) {
  // Refuses an order that the caller can't see, before its appeals are read.
  const { id } = seenWorkOrders(call).need(issueId)
  return appeals.where('issueId', id)
}

serve(api.appealList, centreStaff, ({ issueId, status = '', ...page }, call) => {
  // With an order's id, the appeals of that order in their stored sequence; without one, those
  // that the caller may decide, the latest first.
  const found = issueId
    ? appealsOf(issueId, call)
    : mine(call)
        .all()
        .toSorted((a, b) => b.created - a.created)
  // Pending appeals have the status 0, so the comparison is with the empty text; a test for a
  // falsy status would drop that filter.
  return pageOf(
    found.filter(one => status === '' || one.status === status),
    page,
    shownTo(call),
  )
})

serve(api.appealListBack, centreStaff, ({ issueId, ...page }, call) =>
  pageOf(appealsOf(issueId, call).toReversed(), page, shownTo(call)),
)

serve(api.putAppealDetails, centreStaff, ({ id, status, content }, call) => {
  const appeal = mine(call).need(id)
  // A pending appeal has the status 0, so a truthy one has been decided already.
  refuseUnless(!appeal.status, '该申诉已审核')
  refuseUnless(content.length <= longestTexts.opinion, `审核意见不能超过${longestTexts.opinion}个字`)
  appeals.update(id, { leaderId: call.member.id, status, opinion: content, decided: now() })
  const isGranted = status === api.appealStates.agreed
  const before = workOrders.get(appeal.issueId)!
  // A refusal needs the order as it stood before: solved meanwhile, it waits for confirmation,
  // otherwise it is open again. A granted appeal also drops a transfer.
  const order = workOrders.update(
    before.id,
    isGranted
      ? {
          status: issueStates.appealDecided,
          closed: appeal.created, // the leader's time to decide doesn't make the order late
          transfer: undefined,
        }
      : { status: isSolved(before) ? issueStates.solved : issueStates.open },
  )
  if (isGranted) tellReporter(order)
  // Reply ids count from 1 within an order: reply 3 stands at index 2.
  const writerId = order.replies[appeal.replyId - 1].memberId
  for (const memberId of new Set([...actingFor(order.handlerId), writerId]))
    pushOutcome(memberId, '工单申诉', titleOf(order), isGranted, pageFor(memberId, order), content)
})
