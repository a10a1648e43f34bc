/*
 * Serves the to-dos that a member has about his customers: the list with its counts, the details,
 * and the submission of a conclusion, which starts an approval by his managers. A to-do goes from
 * `open` to `inApproval` and then to `done`, or back to `open` if the approval is rejected or
 * withdrawn. The approval carries only the to-do's id, and the to-do holds the `approvalId`, so
 * each side finds the other. To-dos that end with a visit don't take this way: the submission
 * refuses them.
 */
import dayjs from 'dayjs'
import { maker } from '@/api/audience'
import {
  asksForDays,
  endsWithVisit,
  todoStatuses,
  todoTypes,
  type VisitPendingItem,
  type VisitTodoOperations,
} from '@/api/visits'
import { isSame } from '@/utils/form'
import { openTasks, type Approval } from '@server/core/approvalFlow'
import { approvalKind, approvals, hasAsked, seedsWithRequests } from '@server/core/approvals'
import { nowText, today } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { dueFirst, pageOf } from '@server/core/lists'
import { members, type Member } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { canModify, customerWith, isFoundBy } from '@server/marketing/customerBook/customers'
import { hideTodoLinkIf, refusalOf, sentBackBy, todosAbout } from '@server/office/todos'
import { completedVisits, isCompleted, ownVisit, type VisitMarket, type VisitTodo } from './visits'

/**
 * Looked up by `subType` without a fallback, so a new type needs an entry here before any to-do
 * has it. Otherwise the list, the details and the approval's title fail.
 */
const kinds: Record<number, [name: string, level: string, requirement: string]> = {
  [todoTypes.longUnvisited]: ['客户久未拜访', '一般', '到期前完成一次拜访'],
  [todoTypes.firstVisit]: ['新客户首访', '一般', '到期前完成一次拜访'],
  [todoTypes.dissatisfied]: ['满意度改善', '重要', '拜访客户并给出改善计划'],
  [todoTypes.complaint]: ['客户投诉', '紧急', '拜访客户并给出改善计划'],
  [todoTypes.mayLeave]: ['流失预警', '紧急', '拜访客户并反馈结论'],
}

function statusOf({ state, formerMemberId, overdueTime }: VisitTodo) {
  // The stored state goes first: a to-do that is done or in approval no longer counts as escalated
  // or overdue.
  if (state !== 'open') return state === 'done' ? todoStatuses.completed : todoStatuses.inApproval
  if (formerMemberId) return todoStatuses.escalated
  // Only the days are compared. A to-do due on the 14th at 09:00 is unfinished for the whole of
  // the 14th and overdue from the 15th.
  return overdueTime.slice(0, 10) < today() ? todoStatuses.overdue : todoStatuses.unfinished
}

/** Serves a market's to-dos, and returns the function that sends a settled one to its approval. */
export function serveVisitTodos(market: VisitMarket, api: VisitTodoOperations) {
  const { todos, book, audience } = market
  const { managersOf } = book.staff
  // Two views of the same collection: `mine` is for the owner's list and submission, while `seen`
  // below also admits the deciders and serves the details.
  const mine = visible(todos, '待办', ({ memberId }, { member }) => memberId === member.id)
  /** People who decide a conclusion may read the to-do until it is open again. */
  const canRead = (todo: VisitTodo, member: Stored<Member>) =>
    todo.memberId === member.id || (todo.state !== 'open' && hasAsked(todo.approvalId, member))
  const seen = visible(todos, '待办', (todo, { member }) => canRead(todo, member))
  const pageOfTodo = (id: number) => `${book.root}/visitToDo/details?id=${id}`

  /** Opens a to-do again. If the customer has a new owner by now, he settles it with a visit of his own. */
  function reopen({ data: { todoId }, applicantId }: Approval<{ todoId: number }>) {
    // The applicant is the member who owned the to-do when it was submitted, so a different
    // `memberId` now means that it has changed hands meanwhile.
    const hasNewOwner = todos.get(todoId)!.memberId !== applicantId
    todos.update(todoId, { state: 'open', ...(hasNewOwner && { visitId: undefined }) })
  }
  const kind = `${book.title}拜访待办`
  // Once a to-do is open again, its deciders can't read it any more, and a link in their finished
  // tasks would lead to a refusal.
  hideTodoLinkIf(
    ({ kind: asked, state, data }, member) =>
      asked === kind && state !== 'waiting' && !canRead(todos.get(data.todoId)!, member),
  )
  const settlements = approvalKind<{ todoId: number }>(kind, {
    passed: ({ data }) => void todos.update(data.todoId, { state: 'done', finishTime: nowText() }),
    rejected: reopen,
    withdrawn: reopen,
  })
  // Only starts the approval and returns its id. The caller has to store that as `approvalId` and
  // set the state, or `canRead` won't find the deciders.
  const startApproval = ({ id, memberId, customerId, subType }: Stored<VisitTodo>) =>
    settlements.start({
      title: `拜访待办（${kinds[subType][0]}）：${customerWith(book, customerId).name}`,
      applicant: members.get(memberId)!,
      steps: { 经理审批: managersOf(memberId) },
      data: { todoId: id },
      appUrl: pageOfTodo(id),
    }).id

  function answerOf(todo: Stored<VisitTodo>): VisitPendingItem {
    const { id, subType, customerId, content, createTime, overdueTime, finishTime, summary, visitId } = todo
    const [subTypeName, levelName, requireTypeName] = kinds[subType]
    // There is no approval before the first submission, and both fields derived from it then stay
    // undefined. After a rejection the id remains, so the reason can be shown on the reopened
    // to-do.
    const approval = approvals.get(todo.approvalId)
    return {
      id,
      subType,
      content,
      createTime,
      overdueTime,
      finishTime,
      summary,
      visitId,
      subTypeName,
      levelName,
      requireTypeName,
      customerName: customerWith(book, customerId).name,
      status: statusOf(todo),
      improveNeedDays: todo.improveNeedDays,
      extraJson: { lastAccountName: members.get(todo.formerMemberId)?.name },
      rejectedReason: approval && refusalOf(approval),
      currentAuditUserName: approval && openTasks(approval).at(0)?.name,
    }
  }

  seedsWithRequests.push(todos)

  // A to-do in approval drops out of the owner's tasks and returns if it is reopened. It is due at
  // the end of its day, which agrees with `statusOf`.
  todosAbout(todos, (some, member) =>
    some
      .filter(one => one.state === 'open' && one.memberId === member.id)
      .map(({ id, subType, customerId, createTime, handedOn, overdueTime, approvalId }) => ({
        creatorId: managersOf(member.id)[0],
        bizNo: `BF${id}`,
        bizTypeDesc: '拜访待办',
        title: `${kinds[subType][0]}：${customerWith(book, customerId).name}`,
        appUrl: pageOfTodo(id),
        submitted: handedOn ?? createTime,
        due: dayjs(overdueTime).endOf('day'),
        sentBack: sentBackBy(approvals.get(approvalId)),
      })),
  )

  serve(api.visitPendingList, audience, ({ status, customerName, ...page }, call) => {
    const found = mine(call).all(({ customerId }) => {
      if (!customerName) return true
      const customer = customerWith(book, customerId)
      const isHidden = !canModify(customer, call.member) || book.visits.of(customerId).has400Order
      return isFoundBy(customer, customerName, isHidden)
    })
    // The status is derived from the state and today's date, so it has to be worked out for each
    // row and can't be queried.
    const inStatus = (wanted: number) => found.filter(one => statusOf(one) === wanted)
    const rows = dueFirst(
      inStatus(Number(status)),
      one => one.state === 'open',
      one => one.overdueTime,
      one => one.finishTime ?? '',
    )
    // The counts follow the search by name but not the chosen status or page, so the numbers on
    // the tabs stay the same when the user switches between them.
    return {
      count: {
        unFinishCount: inStatus(todoStatuses.unfinished).length,
        overdueCount: inStatus(todoStatuses.overdue).length,
        overdueUpgradeCount: inStatus(todoStatuses.escalated).length,
        approveCount: inStatus(todoStatuses.inApproval).length,
        finishCount: inStatus(todoStatuses.completed).length,
      },
      list: pageOf(rows, page, answerOf),
    }
  })

  serve(api.visitPendingDetail, maker, ({ id, customerId }, call) => {
    const ofCustomer = mine(call).all(one => isSame(one.customerId, customerId))
    const inState = (state: VisitTodo['state']) => ofCustomer.find(one => one.state === state)
    // If only the customer is given, the to-do that still needs work is preferred, then one in
    // approval, then whichever comes first.
    const first = inState('open') ?? inState('inApproval') ?? ofCustomer[0]
    // An id that was sent wins over the customer. It is looked up in `seen`, so a decider can open
    // a to-do that isn't his own.
    return answerOf(seen(call).need(id || first?.id))
  })

  serve(api.visitPendingSubmit, audience, ({ id, visitId, summary, improveNeedDays }, call) => {
    const todo = mine(call).need(id)
    // A missing number becomes NaN and an empty text 0. Both are refused below, but only for types
    // that ask for days.
    const days = Number(improveNeedDays)
    refuseUnless(todo.state === 'open' && !endsWithVisit(todo), '该待办不能提交')
    const visit = ownVisit(market, visitId, call.member)
    refuseUnless(isCompleted(visit), '只能关联已完成的拜访')
    // `includes` compares by identity, so this relies on the collection returning the same object
    // from both lookups. The list also has visits from the time when the customer was a lead,
    // which a comparison of `customerId` could miss.
    refuseUnless(completedVisits(market, todo.customerId).includes(visit), '请关联对该客户的拜访')
    refuseUnless(!asksForDays(todo) || (Number.isInteger(days) && days > 0), '改善所需时间应为大于0的整数')
    refuseUnless(summary.trim(), '请输入结论')
    // `startApproval` runs while the argument is being built, so the approval exists before the
    // to-do changes, and its id is stored in the same write as the new state.
    todos.update(todo.id, {
      state: 'inApproval',
      visitId: visit.id,
      summary,
      improveNeedDays: asksForDays(todo) ? days : undefined,
      approvalId: startApproval(todo),
    })
  })

  return startApproval
}
