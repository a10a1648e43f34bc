import dayjs from 'dayjs'
import { contactStates, isOpenContact } from '@/api/svcdesk/exclusive'
import { appealStates, isClosed, issueStates, limits } from '@/api/svcdesk/workOrders'
import { approvals } from '@server/core/approvals'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { hasLeft, type Member } from '@server/core/people'
import { decidedAs, sentBack, sentBackAt, todosAbout, todoSources, type Todo } from '@server/office/todos'
import { standInsOf, successorsOf } from './authorizations'
import {
  deputiesOf,
  ownerOf,
  returnVisits,
  serviceDue,
  serviceRecords,
  visitDue,
  type Contact,
} from './contacts'
import type { WorkOrder } from './kinds'
import {
  appeals,
  closingLimit,
  decidersOf,
  departmentAnswer,
  isHandedTo,
  isOfferedTo,
  pendingTransfer,
  refusedAppeals,
  solutionOf,
  workOrders,
} from './workOrders'

// What waits for somebody in the service centre.

const about = (order: Stored<WorkOrder>, page: string) => ({
  creatorId: order.handlerId,
  bizNo: order.code,
  title: order.content,
  appUrl: `/svcdesk/${page}/details?id=${order.id}`,
  submitted: order.committed,
})

const { open, solved, delayed } = issueStates

/** A solution waits for whoever has reported the problem in the app. Without him, the handler closes the order. */
const awaitsReporter = ({ status, reporterId }: WorkOrder) =>
  status === solved && reporterId !== undefined && !hasLeft(reporterId)
const awaitsHandler = (order: WorkOrder) =>
  [open, solved, delayed].some(one => one === order.status) &&
  !awaitsReporter(order) &&
  !pendingTransfer(order)

function toHandle(order: Stored<WorkOrder>) {
  const todo = sentBack(
    {
      ...about(order, 'myOrder'),
      creatorId: order.reporterId ?? order.creatorId,
      ownerId: order.handlerId,
      bizTypeDesc: '客服工单',
      due: closingLimit(order),
      finished: order.closed,
    },
    approvals.get(order.delays.at(-1)?.approvalId),
  )
  const refused = refusedAppeals(order).at(-1)
  if (!refused) return todo
  const { opinion, decided } = refused
  return sentBackAt(decided!, todo, opinion ? `申诉被驳回：${opinion}` : '申诉被驳回')
}

/** While the handler is away, his orders also wait for whoever stands in for him. */
const ordersOf = (member: Stored<Member>) =>
  workOrders
    .all(
      order =>
        (awaitsHandler(order) || isClosed(order)) &&
        [order.handlerId, ...standInsOf(order.handlerId, order.closed)].includes(member.id),
    )
    .map(toHandle)

/** What he had closed before he left is nobody else's work. */
todosAbout(workOrders, (orders, member) =>
  orders
    .filter(
      order =>
        awaitsHandler(order) &&
        successorsOf(order.handlerId).includes(member.id) &&
        !standInsOf(order.handlerId).includes(member.id),
    )
    .map(toHandle),
)

const transfersOf = (member: Stored<Member>) =>
  workOrders
    .all(order => isOfferedTo(order, member.id))
    .map(order => {
      const { at, byServiceSystem, receiverId } = order.transfer!
      return {
        ...about(order, 'myOrder'),
        ownerId: receiverId,
        bizTypeDesc: '工单转办',
        title: `待接收：${order.content}`,
        submitted: at,
        due: byServiceSystem ? closingLimit(order) : at + limits.transfer,
      }
    })

const appealsOf = (member: Stored<Member>) =>
  appeals
    .all(one => decidersOf(one).includes(member.id))
    .map(({ issueId, replyId, leaderId, created, status, decided }) => {
      const order = workOrders.get(issueId)!
      return {
        ...about(order, 'appeal'),
        ownerId: leaderId,
        submitted: created,
        creatorId: order.replies[replyId - 1].memberId,
        bizTypeDesc: '工单申诉',
        finished: decided,
        outcome: decidedAs(status === appealStates.agreed),
      }
    })

/** Whoever has reported a problem says whether its solution holds. */
const solutionsOf = ({ id: memberId }: Stored<Member>) =>
  workOrders
    .all(
      order =>
        order.reporterId === memberId && (order.status === issueStates.solved || Boolean(order.confirmed)),
    )
    .map(order => ({
      finished: order.confirmed,
      creatorId: order.handlerId,
      bizNo: order.code,
      title: order.content,
      bizTypeDesc: '反馈确认',
      appUrl: `/serviceStation/myFeedback/detail?id=${order.id}`,
      submitted: solutionOf(order)?.at ?? order.committed,
    }))

/** Anybody of the department may answer. */
const feedbackOf = (member: Stored<Member>) =>
  workOrders
    .all(order => isHandedTo(order, { member }))
    .flatMap(order => {
      const answer = departmentAnswer(order, { member })
      if (answer ? answer.memberId !== member.id : isClosed(order)) return []
      return { ...about(order, 'feedback'), bizTypeDesc: '部门反馈', finished: answer?.at }
    })

const talk = (contact: Stored<Contact>, page: string, topic?: string) => ({
  ownerId: contact.memberId,
  bizNo: contact.no,
  title: `${ownerOf(contact).name}：${topic}`,
  appUrl: `/svcdesk/exclusive/${page}/detail?id=${contact.id}`,
})

/** From its planned day, until its result is recorded. */
const isVisitToDo = ({ state, at, commentFlag }: Contact) =>
  state === contactStates.waiting
    ? !dayjs(at).isAfter(now(), 'day')
    : isOpenContact({ state }) && !commentFlag

const visitTodo = (visit: Stored<Contact>) => ({
  ...talk(visit, 'back', `第${visit.node}天回访`),
  bizTypeDesc: '专属回访',
  submitted: dayjs(visit.at).startOf('day'),
  due: visitDue(visit),
  finished: isVisitToDo(visit) ? undefined : visit.recorded,
})

const requestTodo = (record: Stored<Contact>) => ({
  ...talk(record, 'service', record.content),
  bizTypeDesc: '专属服务',
  submitted: record.at,
  due: serviceDue(record),
  finished: isOpenContact(record) ? undefined : record.recorded,
})

const visitsOf = ({ id: memberId }: Stored<Member>) =>
  returnVisits
    .all(one => one.memberId === memberId && (isVisitToDo(one) || Boolean(one.recorded)))
    .map(visitTodo)

const requestsOf = ({ id: memberId }: Stored<Member>) =>
  serviceRecords
    .all(one => one.memberId === memberId && (isOpenContact(one) || Boolean(one.recorded)))
    .map(requestTodo)

const leftTo = <Kind extends Contact>(some: Kind[], member: Stored<Member>, read: (one: Kind) => Todo) =>
  some.filter(one => deputiesOf(one).includes(member.id)).map(read)
todosAbout(returnVisits, (visits, member) => leftTo(visits.filter(isVisitToDo), member, visitTodo))
todosAbout(serviceRecords, (records, member) => leftTo(records.filter(isOpenContact), member, requestTodo))

todoSources.push(ordersOf, transfersOf, appealsOf, solutionsOf, feedbackOf, visitsOf, requestsOf)
