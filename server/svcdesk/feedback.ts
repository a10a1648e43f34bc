/*
 * Serves the reporter's side of a work order, from the first report to the stars he gives.
 * Handlers that touch an existing order look it up through `mine`, which ties it to the calling
 * member by reporterId. A solved order is either closed by his confirmation or opened again by his
 * reply, and a closed one can then be rated once. What he reads is translated by reportedStatus,
 * so the stored state and the shown one can differ.
 */
import { pick } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import * as api from '@/api/svcdesk/feedback'
import { isClosed, issueStates, replyTypes } from '@/api/svcdesk/workOrders'
import { now, timeText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { requireFile } from '@server/core/files'
import { pageOf } from '@server/core/lists'
import { steps, visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { appProblems, typeNames } from './problemTypes'
import { delaysOf, newestFirst, repliesOf } from './views'
import type { WorkOrder } from './kinds'
import { imagesOf, solutionOf, takeReport, tellHandlers, workOrders } from './workOrders'

const { open, solved, closed } = issueStates

const mine = visible(workOrders, '反馈', (order, { member }) => order.reporterId === member.id)
const step = steps(workOrders, 'status', { confirm: [[solved], closed] })

/** The state that the reporter sees. He sees fewer than the service centre. */
function reportedStatus(order: WorkOrder): api.FeedbackStatus {
  // Tested first because a rated order is a closed one too, and would otherwise stop at the next
  // line.
  if (order.evaluation) return api.feedbackStates.evaluated
  if (isClosed(order)) return api.feedbackStates.closed
  // Whatever is left reads as open, for example an order whose handler has asked for more time.
  return api.feedbackStates[order.status === solved ? 'solved' : 'open']
}

const feedbackRow = (order: Stored<WorkOrder>) => ({
  ...pick(order, ['id', 'code', 'content']),
  commitTime: timeText(order.committed).slice(0, 16),
  status: reportedStatus(order),
})

serve(api.getIssueTypeList, signedIn, () => ({
  list: appProblems.flatMap(({ id, name, child }) => [
    { id, name },
    ...child.map(one => ({ ...one, parentId: id })),
  ]),
}))

// The filter compares the state that the reporter sees, not the stored one, and runs before the
// paging.
serve(api.getFeedBackList, signedIn, ({ status, ...paging }, call) =>
  pageOf(newestFirst(mine(call).all(one => !status || reportedStatus(one) === status)), paging, feedbackRow),
)

serve(api.getOrderDetail, signedIn, ({ id }, call) => {
  const order = mine(call).need(id)
  const replies = (type: number) =>
    repliesOf(order).filter(one => one.replyType === type && !order.replies[one.id - 1].isInternal)
  return {
    ...feedbackRow(order),
    ...pick(order, ['customerName', 'customerPhone', 'issueTypeId', 'evaluation']),
    attachment: { imageUrlList: order.images, videoUrlList: order.videos ?? [] },
    solutions: replies(replyTypes.solution),
    messages: replies(replyTypes.message),
    delays: delaysOf(order),
  }
})

serve(api.feedbackAdd, signedIn, (feedback, call) => {
  refuseWrong(api.feedbackChecks(feedback))
  // Only second-level types of the app pass: 11 is accepted, while the group 10 and the truck type
  // 111 are refused.
  refuseUnless(typeNames(feedback.issueTypeId, appProblems), '请选择工单类型')
  takeReport(call, {
    ...pick(feedback, ['terminalId', 'customerName', 'customerPhone', 'content', 'issueTypeId']),
    images: imagesOf(feedback.attachment),
    videos: feedback.attachment.videoUrlList.map(requireFile),
  })
})

serve(api.feedbackReply, signedIn, ({ issueId, ...reply }, call) => {
  const order = mine(call).need(issueId)
  const { content, attachment, ...contact } = reply
  refuseUnless(!isClosed(order), '该工单已关闭')
  refuseWrong(api.feedbackChecks(reply))
  const images = [...attachment.imageUrlList, ...attachment.videoUrlList].map(requireFile)
  // A reply to a solution opens the order again. The status kept for a delay is changed as well,
  // or a refused delay would bring the order back to solved.
  workOrders.update(order.id, {
    ...contact,
    status: order.status === solved ? open : order.status,
    statusBeforeDelay: order.statusBeforeDelay === solved ? open : order.statusBeforeDelay,
    replies: [
      ...order.replies,
      { replyType: replyTypes.message, memberId: call.member.id, at: now(), content, images },
    ],
  })
  tellHandlers(order, `反馈人回复：${content}`)
})

serve(api.feedbackConfirm, signedIn, ({ id }, call) => {
  const order = mine(call).need(id)
  // The order counts as closed at the time of the solution, not of the reporter's confirmation.
  step.confirm(order, {
    closed: solutionOf(order)?.at ?? now(),
    confirmed: now(),
    unanimousStatus: 1,
    transfer: undefined,
  })
})

serve(api.feedbackEvaluate, signedIn, ({ issueId, ...evaluation }, call) => {
  const order = mine(call).need(issueId)
  // Scores are whole numbers from 0 to 5, so 4.5 is refused. An evaluation already stored is never
  // overwritten.
  refuseWrong([
    [order.evaluation, '该工单已评价'],
    [!isClosed(order), '该工单还未关闭'],
    [Object.values(evaluation.value).some(score => ![0, 1, 2, 3, 4, 5].includes(score)), '评分有误'],
    [evaluation.content.length > api.longestEvaluation, `评价内容不能超过${api.longestEvaluation}个字`],
  ])
  workOrders.update(order.id, { evaluation })
})
