/*
 * Serves the work orders of assistants, who help a colleague with a visit, and puts to-dos about
 * visits on the members' lists. An order has no record of its own: it is a view of a sales visit,
 * and its state is worked out from the visit's fields each time. Saving the summary therefore
 * closes the order and ends its to-do in one write.
 */
import dayjs from 'dayjs'
import { pick } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  assistStates,
  longestSummary,
  queryAssitDetail,
  queryAssitList,
  updateAssit,
  type AssistWorkOrder,
} from '@/api/marketing/dailyWork'
import { isFourZeroZero, visitStatuses } from '@/api/visits'
import type { Stored } from '@server/core/database'
import { latestFirst, pageOf } from '@server/core/lists'
import type { Member } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { todosAbout } from '@server/office/todos'
import { salesVisits } from './salesVisits'
import { responseLimit, responseOf, rowOf } from './visits/views'
import { isEditable, isOpen, remarkOf, statusOf, type Visit } from './visits/visits'

/**
 * Goes by `assistId` alone, so it is wider than `isAssistant`: somebody who has become the visitor
 * can still open the order, though his list leaves it out.
 */
const assisted = visible(salesVisits.visits, '协助工单', ({ assistId }, { member }) => assistId === member.id)
const pageOfOrder = ({ id }: Stored<Visit>) => `/marketing/crm/orderAssistance/detail?id=${id}` as const

/** Whether the member assists in this order. An assistant who has become its visitor no longer does. */
const isAssistant = ({ memberId, assistId }: Visit, { id }: Stored<Member>) =>
  assistId === id && memberId !== id

/** An assistant's part is closed by his summary, or when the visit is cancelled. */
const isClosed = ({ assistVisitedRemark, status }: Visit) =>
  Boolean(assistVisitedRemark) || status === visitStatuses.cancelled

/**
 * Closed is tested first, so a visit cancelled before anybody responded is closed and not waiting.
 */
function assistStateOf(visit: Visit) {
  if (isClosed(visit)) return assistStates.closed
  return visit.responseTime ? assistStates.answered : assistStates.waiting
}

/**
 * The later fields win over those of the spreads, so `status` and `responsed` are the ones worked
 * out here.
 */
const orderOf = (visit: Stored<Visit>): AssistWorkOrder => ({
  ...rowOf(salesVisits, visit),
  ...responseOf(visit),
  ...pick(visit, [
    'createTime',
    'intervieweeName',
    'intervieweePhone',
    'planAddress',
    'endAddress',
    'planResult',
    'assistVisitedRemark',
    'responseTime',
    'responsedPosition',
  ]),
  visitedRemark: remarkOf(visit),
  responsed: assistStateOf(visit),
  status: statusOf(salesVisits, visit),
  canEdit: isEditable(salesVisits, visit),
})

/**
 * Falls back on the interviewee's name if the visit's customer isn't in the book.
 */
const customerOf = ({ customerId, intervieweeName }: Visit) =>
  salesVisits.book.customers.get(customerId)?.name ?? intervieweeName

// A hotline order is a to-do of its visitor until somebody has called the customer.
todosAbout(salesVisits.visits, (visits, member) =>
  visits
    .filter(visit => visit.memberId === member.id && isFourZeroZero(visit) && !visit.responseTime)
    .filter(visit => isOpen(salesVisits, visit))
    .map(visit => ({
      bizNo: visit.opportunityNo ?? '',
      bizTypeDesc: '400商机',
      title: `请在${responseLimit}分钟内联系客户：${customerOf(visit)}`,
      appUrl: '/marketing/crm/visit/index?search400=1',
      submitted: visit.createTime,
      due: dayjs(visit.createTime).add(responseLimit, 'minute'),
    })),
)

// The visit's own member is named as the creator, and the to-do lasts until the order is closed.
todosAbout(salesVisits.visits, (visits, member) =>
  visits
    .filter(visit => isAssistant(visit, member) && !isClosed(visit))
    .map(visit => ({
      bizNo: `XZ${visit.id}`,
      bizTypeDesc: 'B岗协助工单',
      title: `协助拜访：${customerOf(visit)}`,
      appUrl: pageOfOrder(visit),
      creatorId: visit.memberId,
      submitted: visit.createTime,
    })),
)

// An empty `responsed` finds orders in every state. Otherwise it is compared as a number, since
// the filter may come as text.
serve(queryAssitList, salesForce, ({ responsed = '', ...page }, call) => {
  const found = assisted(call).all(
    visit =>
      isAssistant(visit, call.member) && (responsed === '' || assistStateOf(visit) === Number(responsed)),
  )
  return pageOf(found.sort(latestFirst), page, orderOf)
})

serve(queryAssitDetail, salesForce, ({ id }, call) => orderOf(assisted(call).need(id)))

// A summary can be given only once, as it closes the order and a second one is refused.
serve(updateAssit, salesForce, ({ id, assistVisitedRemark }, call) => {
  const visit = assisted(call).need(id)
  refuseWrong([
    [isClosed(visit), '工单已关闭'],
    [!assistVisitedRemark.trim(), '请填写拜访计划内容'],
    [assistVisitedRemark.length > longestSummary, `拜访总结不能超过${longestSummary}字`],
  ])
  // The text is stored as sent. Trimming serves only to refuse a blank one, so outer spaces count
  // towards the limit.
  salesVisits.visits.update(visit.id, { assistVisitedRemark })
})
