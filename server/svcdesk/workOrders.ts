import { sumBy } from 'es-toolkit'
import {
  appealStates,
  isClosed,
  limits,
  replyTypes,
  terminals,
  type Attachments,
} from '@/api/svcdesk/workOrders'
import { approvals, hasAsked, seedsWithRequests } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { now } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { departmentOf } from '@server/core/departments'
import { requireFile } from '@server/core/files'
import { members } from '@server/core/people'
import { push } from '@server/core/push'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import type { Call } from '@server/core/serve'
import { actingFor, standInsOf } from './authorizations'
import { demoAppeals, demoFeedback, demoWorkOrders } from './demo'
import { newWorkOrder, titleOf, type Appeal, type Delay, type Reply, type WorkOrder } from './kinds'

export const workOrders = collection<WorkOrder>('workOrders', () => [...demoWorkOrders(), ...demoFeedback()])
seedsWithRequests.push(workOrders)
export const appeals = collection<Appeal>('appeals', () => demoAppeals(workOrders.demo()))

/** Whether the customer was called too late. An order may be closed without a call, which may follow. */
export const isAnsweredLate = ({ committed, responded = now(), closed = now() }: WorkOrder) =>
  Math.min(responded, closed) - committed > limits.response

const delaysIn = ({ delays }: WorkOrder, state: string) =>
  delays.filter(({ approvalId }) => approvals.get(approvalId)?.state === state)

export const pendingDelay = (order: WorkOrder): Delay | undefined => delaysIn(order, 'waiting')[0]

export const refusedAppeals = ({ id }: Stored<WorkOrder>) =>
  appeals.where('issueId', id).filter(one => one.status === appealStates.rejected)

/**
 * The time by which an order has to be closed. Granted delays move it, and so does the time that leaders took to refuse
 * appeals.
 */
export const closingLimit = (order: Stored<WorkOrder>) =>
  Math.max(order.committed + limits.closing, ...delaysIn(order, 'passed').map(one => one.until)) +
  sumBy(refusedAppeals(order), one => one.decided! - one.created)

export const isClosedLate = (order: Stored<WorkOrder>) => (order.closed ?? 0) > closingLimit(order)

/** The transfer that waits. One by a colleague lapses if it isn't accepted in time. */
export const pendingTransfer = ({ transfer }: WorkOrder) =>
  transfer && (transfer.byServiceSystem || now() - transfer.at < limits.transfer) ? transfer : undefined

export function isOfferedTo(order: WorkOrder, memberId: number) {
  const transfer = pendingTransfer(order)
  return Boolean(transfer && actingFor(transfer.receiverId).includes(memberId))
}

/**
 * The members who assist with an order: its assistant, and the handler's stand-ins of now and of when it was closed.
 */
export const assistantsOf = ({ assistantId, handlerId, closed }: WorkOrder) => [
  ...(assistantId ? [assistantId] : []),
  ...standInsOf(handlerId, closed),
  ...standInsOf(handlerId),
]

export function tellHandlers(order: Stored<WorkOrder>, content: string) {
  for (const id of actingFor(order.handlerId))
    push(id, '客服工单', `${titleOf(order)} ${content}`, pageFor(id, order))
}

/** The members who can decide an appeal: the chosen leader and his stand-ins, but never its writer. */
export function decidersOf({ issueId, replyId, leaderId, decided }: Appeal) {
  if (decided) return [leaderId]
  const { memberId } = workOrders.get(issueId)!.replies[replyId - 1]
  return actingFor(leaderId).filter(one => one !== memberId)
}

const mayWorkOn = (order: WorkOrder, { member }: Pick<Call, 'member'>) =>
  order.handlerId === member.id || assistantsOf(order).includes(member.id)

export const asksDepartmentOf = ({ deptIds }: WorkOrder, { member }: Pick<Call, 'member'>) =>
  deptIds.length > 0 && deptIds.includes(departmentOf(member).id)

/** The first feedback of the member's department. */
export const departmentAnswer = ({ replies }: WorkOrder, { member }: Pick<Call, 'member'>) =>
  replies.find(
    ({ replyType, memberId }) =>
      replyType === replyTypes.department &&
      departmentOf(members.get(memberId)!).id === departmentOf(member).id,
  )

export function maySeeOrder(order: Stored<WorkOrder>, call: Pick<Call, 'member'>) {
  const me = call.member.id
  return (
    mayWorkOn(order, call) ||
    isOfferedTo(order, me) ||
    order.creatorId === me ||
    asksDepartmentOf(order, call) ||
    order.delays.some(one => hasAsked(one.approvalId, call.member)) ||
    Boolean(appeals.where('issueId', order.id).find(one => decidersOf(one).includes(me)))
  )
}
export const seenWorkOrders = visible(workOrders, '工单', maySeeOrder)

/** The page for a message about an order. For a member who may no longer see the order, it is his list. */
export const pageFor = (memberId: number, order: Stored<WorkOrder>) =>
  maySeeOrder(order, { member: members.get(memberId)! })
    ? (`/svcdesk/myOrder/details?id=${order.id}` as const)
    : '/svcdesk/myOrder/index'

/** An order that the caller handles or assists with. */
export function ownOrder(id: number, call: Call) {
  const order = seenWorkOrders(call).need(id)
  refuseUnless(mayWorkOn(order, call), '只有负责人或协助人可以处理该工单', 403)
  return order
}

/** An order that the caller handles or assists with, neither closed nor offered to a colleague. */
export function orderInWork(id: number, call: Call) {
  const order = ownOrder(id, call)
  refuseUnless(!isClosed(order), '该工单已关闭')
  refuseUnless(!pendingTransfer(order), '该工单正在转办中')
  return order
}

export const imagesOf = ({ imageUrlList }: Attachments) => imageUrlList.map(requireFile)

/** Stores a report from the app as a work order. */
export const takeReport = (
  { member, user }: Pick<Call, 'member' | 'user'>,
  report: Pick<WorkOrder, 'content' | 'issueTypeId'> & Partial<WorkOrder>,
) =>
  workOrders.insert(
    newWorkOrder({
      terminalId: terminals.app,
      customerName: member.name,
      customerPhone: user.phone,
      ...report,
      reporterId: member.id,
      handlerId: cast.serviceAdvisor.memberId,
    }),
  )

/** The last solution, which the reporter confirms. Other replies may follow it. */
export const solutionOf = ({ replies }: WorkOrder) =>
  replies.findLast(one => one.replyType === replyTypes.solution)

/** The last reply that tells whether the problem is solved: a solution, or what the reporter has said to one. */
const lastReplyIn = ({ replies, reporterId }: WorkOrder) =>
  replies.findLast(one => one.replyType === replyTypes.solution || one.memberId === reporterId)
export const isSolved = (order: WorkOrder) => lastReplyIn(order)?.replyType === replyTypes.solution
/** The reporter's objection to a solution, which has opened the order again. */
export const objectionIn = (order: WorkOrder) =>
  solutionOf(order) && !isSolved(order) ? lastReplyIn(order) : undefined

/** Tells a reporter that his problem is solved. */
export const tellReporter = ({ id, content, reporterId }: Stored<WorkOrder>) =>
  reporterId &&
  push(reporterId, '我的反馈', `已关闭：${content}`, `/serviceStation/myFeedback/detail?id=${id}`)

/** Adds a reply to an order, and returns the reply's id. */
export function addReply(
  { id }: Stored<WorkOrder>,
  replyType: Reply['replyType'],
  { content, attachments = { imageUrlList: [] } }: { content: string; attachments?: Attachments },
  { member }: Pick<Call, 'member'>,
  more?: Pick<Reply, 'isInternal' | 'issuedNo'>,
) {
  const images = imagesOf(attachments)
  const reply = { replyType, memberId: member.id, at: now(), content, images, ...more }
  return workOrders.update(id, { replies: [...workOrders.get(id)!.replies, reply] }).replies.length
}
