import dayjs from 'dayjs'
import { contactStates, isOpenContact } from '@/api/svcdesk/exclusive'
import { isClosed, issueStates } from '@/api/svcdesk/workOrders'
import { openTasks } from '@server/core/approvalFlow'
import { approvalWith } from '@server/core/approvals'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { members } from '@server/core/people'
import { todoSources } from '@server/office/todos'
import { ownerOf, returnVisits, serviceDue, serviceRecords, visitDue, type Contact } from './contacts'
import { minute, type WorkOrder } from './workOrder'
import {
  appeals,
  closingLimit,
  departmentAnswer,
  isHandedTo,
  limits,
  pendingDelay,
  pendingTransfer,
  workOrders,
} from './workOrders'

// What waits for somebody in the service centre.

const inThreeDays = (submitted: number) => ({ submitted, due: submitted + 72 * 60 * minute })

const about = (order: Stored<WorkOrder>, memberId: number, page?: string) => ({
  id: order.id,
  memberId,
  creatorId: order.handlerId,
  bizNo: order.code,
  title: order.content,
  appUrl: page && `/svcdesk/${page}/details?id=${order.id}`,
  isRead: true,
})

const awaitsHandler = (order: WorkOrder) =>
  (order.status === issueStates.open || order.status === issueStates.delayed) && !pendingTransfer(order)

const ordersOf = (memberId: number) =>
  workOrders
    .all(order => order.handlerId === memberId && (awaitsHandler(order) || isClosed(order)))
    .map(order => ({
      ...about(order, memberId, 'myOrder'),
      creatorId: order.reporterId ?? order.creatorId ?? memberId,
      bizTypeDesc: '客服工单',
      submitted: order.committed,
      due: closingLimit(order),
      finished: order.closed,
    }))

const transfersOf = (memberId: number) =>
  workOrders
    .all(order => pendingTransfer(order)?.receiverId === memberId)
    .map(order => {
      const { at, byServiceSystem } = order.transfer!
      return {
        ...about(order, memberId, 'myOrder'),
        bizTypeDesc: '工单转办',
        title: `待接收：${order.content}`,
        submitted: at,
        due: byServiceSystem ? closingLimit(order) : at + limits.transfer,
      }
    })

const appealsOf = (memberId: number) =>
  appeals
    .all(one => one.leaderId === memberId)
    .map(({ id, issueId, replyId, created, decided }) => {
      const order = workOrders.get(issueId)!
      return {
        ...about(order, memberId, 'appeal'),
        ...inThreeDays(created),
        id,
        creatorId: order.replies[replyId - 1].memberId,
        bizTypeDesc: '工单申诉',
        finished: decided,
      }
    })

/** They are decided in the approval system, so they have no link. */
const delaysOf = (memberId: number) =>
  workOrders.all().flatMap(order => {
    const delay = pendingDelay(order)
    const request = delay && approvalWith(delay.approvalId)
    const { domainAccount } = members.get(memberId)!
    if (!request || !openTasks(request).some(task => task.account === domainAccount)) return []
    return {
      ...about(order, memberId),
      ...inThreeDays(+dayjs(request.createTime)),
      id: request.id,
      creatorId: request.applicantId,
      bizTypeDesc: request.kind,
    }
  })

/** Anybody of the department may answer. */
function feedbackOf(memberId: number) {
  const asked = { member: members.get(memberId)! }
  return workOrders
    .all(order => !isClosed(order) && isHandedTo(order, asked) && !departmentAnswer(order, asked))
    .map(order => ({
      ...about(order, memberId, 'feedback'),
      ...inThreeDays(order.committed),
      // The order itself may be a to-do of the same member.
      id: -order.id,
      bizTypeDesc: '部门反馈',
    }))
}

const talk = (contact: Stored<Contact>, page: string, topic?: string) => ({
  id: contact.id,
  memberId: contact.memberId,
  creatorId: contact.memberId,
  bizNo: contact.no,
  title: `${ownerOf(contact).name}：${topic}`,
  appUrl: `/svcdesk/exclusive/${page}/detail?id=${contact.id}`,
  isRead: true,
})

/** From its planned day, until its result is recorded. */
const isVisitToDo = ({ state, at, commentFlag }: Contact) =>
  state === contactStates.waiting
    ? !dayjs(at).isAfter(now(), 'day')
    : isOpenContact({ state }) && !commentFlag

const visitsOf = (memberId: number) =>
  returnVisits
    .all(one => one.memberId === memberId && isVisitToDo(one))
    .map(visit => ({
      ...talk(visit, 'back', `第${visit.node}天回访`),
      bizTypeDesc: '专属回访',
      submitted: +dayjs(visit.at).startOf('day'),
      due: visitDue(visit),
    }))

const requestsOf = (memberId: number) =>
  serviceRecords
    .all(one => one.memberId === memberId && isOpenContact(one))
    .map(record => ({
      ...talk(record, 'service', record.content),
      bizTypeDesc: '专属服务',
      submitted: record.at,
      due: serviceDue(record),
    }))

todoSources.push(ordersOf, transfersOf, appealsOf, delaysOf, feedbackOf, visitsOf, requestsOf)
