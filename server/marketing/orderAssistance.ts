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
import { visitStatuses } from '@/api/visits'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import type { Member } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { todosAbout } from '@server/office/todos'
import { salesVisits } from './salesVisits'
import { responseOf, rowOf } from './visits/views'
import { isEditable, remarkOf, statusOf, type Visit } from './visits/visits'

const assisted = visible(salesVisits.visits, '协助工单', (visit, { member }) => visit.assistId === member.id)

/** An order that has become his own is his visit. He may still finish the summary that he was writing. */
const isAssistant = ({ memberId, assistId }: Visit, { id }: Stored<Member>) =>
  assistId === id && memberId !== id

/** Closed by the summary, or with the visit. */
const isClosed = ({ assistVisitedRemark, status }: Visit) =>
  Boolean(assistVisitedRemark) || status === visitStatuses.cancelled
function responsedOf(visit: Visit) {
  if (isClosed(visit)) return assistStates.closed
  return visit.responseTime ? assistStates.answered : assistStates.waiting
}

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
  responsed: responsedOf(visit),
  status: statusOf(salesVisits, visit),
  canEdit: isEditable(salesVisits, visit),
})

todosAbout(salesVisits.visits, (visits, member) =>
  visits
    .filter(visit => isAssistant(visit, member) && !isClosed(visit))
    .map(visit => ({
      bizNo: `XZ${visit.id}`,
      bizTypeDesc: 'B岗协助工单',
      title: `协助拜访：${salesVisits.book.customers.get(visit.customerId)?.name ?? visit.intervieweeName}`,
      appUrl: `/marketing/crm/orderAssistance/detail?id=${visit.id}`,
      creatorId: visit.memberId,
      submitted: visit.createTime,
    })),
)

serve(queryAssitList, salesForce, ({ responsed = '', ...page }, call) => {
  const found = assisted(call).all(
    visit =>
      isAssistant(visit, call.member) && (responsed === '' || responsedOf(visit) === Number(responsed)),
  )
  return pageOf(
    found.sort((a, b) => b.createTime.localeCompare(a.createTime)),
    page,
    orderOf,
  )
})

serve(queryAssitDetail, salesForce, ({ id }, call) => orderOf(assisted(call).need(id)))

serve(updateAssit, salesForce, ({ id, assistVisitedRemark }, call) => {
  const visit = assisted(call).need(id)
  refuseWrong([
    [isClosed(visit), '工单已关闭'],
    [!assistVisitedRemark.trim(), '请填写拜访计划内容'],
    [assistVisitedRemark.length > longestSummary, `拜访总结不能超过${longestSummary}字`],
  ])
  salesVisits.visits.update(visit.id, { assistVisitedRemark })
})
