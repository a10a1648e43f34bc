import dayjs from 'dayjs'
import { compact, maxBy } from 'es-toolkit'
import { contactStates, isOpenContact } from '@/api/svcdesk/exclusive'
import { appealStates, isClosed, issueStates, limits } from '@/api/svcdesk/workOrders'
import { approvals } from '@server/core/approvals'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { decidedAs, sentBackBy, todosAbout, type Todo } from '@server/office/todos'
import { actingFor } from './authorizations'
import {
  callersOf,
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
  asksDepartmentOf,
  isOfferedTo,
  objectionIn,
  pendingTransfer,
  refusedAppeals,
  solutionOf,
  workOrders,
} from './workOrders'

const about = (order: Stored<WorkOrder>, page: string) => ({
  creatorId: order.handlerId,
  bizNo: order.code,
  title: order.content,
  appUrl: `/svcdesk/${page}/details?id=${order.id}`,
  submitted: order.committed,
})

const { open, solved, delayed } = issueStates

/** Whether a solution waits for the user who has reported the problem in the app. */
const awaitsReporter = ({ status, reporterId }: WorkOrder) => status === solved && reporterId !== undefined
const awaitsHandler = (order: WorkOrder) =>
  [open, solved, delayed].some(one => one === order.status) &&
  !awaitsReporter(order) &&
  !pendingTransfer(order)

/** Why an order was last given back to its handler, unless he has offered a solution since. */
function sentBackOf(order: Stored<WorkOrder>): Todo['sentBack'] {
  const appeal = refusedAppeals(order).at(-1)
  const transfer = order.refusedTransfer
  const objection = objectionIn(order)
  const reasons = [
    sentBackBy(approvals.get(order.delays.at(-1)?.approvalId)),
    appeal && { at: appeal.decided!, reason: ['申诉被驳回', appeal.opinion].filter(Boolean).join('：') },
    transfer && { at: transfer.at, reason: `转办被驳回：${transfer.reason}` },
    objection && { at: objection.at, reason: `反馈人回复：${objection.content}` },
  ]
  const last = maxBy(compact(reasons), one => +dayjs(one.at))
  return last && +dayjs(last.at) >= (solutionOf(order)?.at ?? 0) ? last : undefined
}

/**
 * The members whose to-do an order is: the handler and his stand-ins while it waits, and the handler once it is closed.
 * `todosAbout` itself remembers what a stand-in has done.
 */
const handlersOf = (order: WorkOrder) =>
  awaitsHandler(order) ? actingFor(order.handlerId) : order.closed ? [order.handlerId] : []

todosAbout(workOrders, (orders, member) =>
  orders
    .filter(order => handlersOf(order).includes(member.id))
    .map(order => ({
      ...about(order, 'myOrder'),
      creatorId: order.reporterId ?? order.creatorId,
      ownerId: order.handlerId,
      submitted: order.handedOn ?? order.committed,
      bizTypeDesc: '客服工单',
      due: closingLimit(order),
      finished: order.closed,
      sentBack: sentBackOf(order),
    })),
)

todosAbout(workOrders, (orders, member) =>
  orders
    .filter(order => isOfferedTo(order, member.id))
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
    }),
)

todosAbout(appeals, (some, member) =>
  some
    .filter(one => decidersOf(one).includes(member.id))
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
    }),
)

/** The reporter of a problem has to say whether its solution works. */
todosAbout(workOrders, (orders, { id: memberId }) =>
  orders
    .filter(order => order.reporterId === memberId && (order.status === solved || Boolean(order.confirmed)))
    .map(order => ({
      finished: order.confirmed,
      creatorId: order.handlerId,
      bizNo: order.code,
      title: order.content,
      bizTypeDesc: '反馈确认',
      appUrl: `/serviceStation/myFeedback/detail?id=${order.id}`,
      submitted: solutionOf(order)?.at ?? order.committed,
    })),
)

/** Everybody in a department may give its feedback. */
todosAbout(workOrders, (orders, member) =>
  orders
    .filter(order => asksDepartmentOf(order, { member }))
    .flatMap(order => {
      const answer = departmentAnswer(order, { member })
      if (answer ? answer.memberId !== member.id : isClosed(order)) return []
      return { ...about(order, 'feedback'), bizTypeDesc: '部门反馈', finished: answer?.at }
    }),
)

const aboutContact = (contact: Stored<Contact>, page: string, topic?: string) => ({
  ownerId: contact.memberId,
  bizNo: contact.no,
  title: `${ownerOf(contact).name}：${topic}`,
  appUrl: `/svcdesk/exclusive/${page}/detail?id=${contact.id}`,
})

/** Whether a return visit is to be done: from its planned day until its result is recorded. */
const isVisitToDo = ({ state, at, commentFlag }: Contact) =>
  state === contactStates.waiting
    ? !dayjs(at).isAfter(now(), 'day')
    : isOpenContact({ state }) && !commentFlag

/**
 * The members whose to-do a talk with a customer is: all who may talk to him while it waits, and his agent once its
 * result is recorded.
 */
const talkersOf = (contact: Contact, waits: boolean) =>
  waits ? callersOf(contact) : contact.recorded ? [contact.memberId] : []

todosAbout(returnVisits, (visits, member) =>
  visits
    .filter(visit => talkersOf(visit, isVisitToDo(visit)).includes(member.id))
    .map(visit => ({
      ...aboutContact(visit, 'back', `第${visit.node}天回访`),
      bizTypeDesc: '专属回访',
      submitted: dayjs(visit.at).startOf('day'),
      due: visitDue(visit),
      finished: isVisitToDo(visit) ? undefined : visit.recorded,
    })),
)

todosAbout(serviceRecords, (records, member) =>
  records
    .filter(record => talkersOf(record, isOpenContact(record)).includes(member.id))
    .map(record => ({
      ...aboutContact(record, 'service', record.content),
      bizTypeDesc: '专属服务',
      submitted: record.at,
      due: serviceDue(record),
      finished: isOpenContact(record) ? undefined : record.recorded,
    })),
)
