import { createHash } from 'node:crypto'
import dayjs from 'dayjs'
import { orderBy, uniqBy } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import {
  myTodoList,
  myTodoRead,
  myTodoStatistics,
  overdue,
  todoStatus,
  type TodoQueryType,
} from '@/api/office/myTodo'
import { now } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { nameOf, type Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { finishedTodos, requestsFrom, todoSources, type Todo } from './todos'

/** A to-do's id. When its title changes, it gets a new one, and is unread again. */
const idOf = ({ bizTypeDesc, bizNo, title, submitted }: Todo) =>
  createHash('sha1').update([bizTypeDesc, bizNo, title, submitted].join()).digest().readUIntBE(0, 6)

/** A to-do as the member reads it. The reason why it was sent back is left out if that happened before he got it. */
function shownTo({ id }: Stored<Member>, todo: Todo): Todo {
  const { ownerId = id, title, submitted, finished, sentBack } = todo
  // A refusal at the very moment of submission still counts, as `isBefore` is strict.
  const isBack = sentBack && !finished && !dayjs(sentBack.at).isBefore(submitted)
  const fullTitle = isBack ? `${title}（${sentBack.reason}）` : title
  // The owner is named only to other readers, and only if the title doesn't name him yet.
  const owner = nameOf(ownerId)
  return {
    ...todo,
    title: ownerId === id || fullTitle.includes(owner) ? fullTitle : `${fullTitle}（${owner}）`,
    submitted: isBack ? sentBack.at : submitted,
  }
}

/** All to-dos of a member. One that he has done, and that waits for him again, is only listed as waiting. */
function todosOf(member: Stored<Member>) {
  const reported = todoSources.flatMap(source => source(member))
  // These ids are taken before `shownTo` adds a reason or an owner to the title. Taken afterwards,
  // a to-do that came back refused would no longer match its finished entry, and would be listed
  // twice.
  const ids = new Set(reported.map(idOf))
  // The latest comes first, since `uniqBy` keeps the first of several entries with the same id.
  const done = orderBy(finishedTodos.where('memberId', member.id), ['finished'], ['desc'])
  return [...reported, ...uniqBy(done, idOf).filter(one => !ids.has(idOf(one)))].map(todo =>
    shownTo(member, todo),
  )
}

const readMarks = collection<{ memberId: number; todoId: number }>('todoReadMarks')

/**
 * The marks are read once, so the test that is returned doesn't notice marks made later. What is
 * finished, or was created by the member himself, never counts as unread.
 */
function unreadTest(member: Stored<Member>) {
  const read = new Set(readMarks.where('memberId', member.id).map(one => one.todoId))
  return (todo: Todo) => !todo.finished && todo.creatorId !== member.id && !read.has(idOf(todo))
}

const tabs: Record<TodoQueryType, (member: Stored<Member>) => Todo[]> = {
  MY_ALL: member => uniqBy([...todosOf(member), ...requestsFrom(member)], idOf),
  MY_PENDING: member => todosOf(member).filter(todo => !todo.finished),
  MY_FINISH: member => todosOf(member).filter(todo => todo.finished),
  MY_CREATE: requestsFrom,
}

/**
 * Without a due time, three days are allowed: what was submitted on the 1st at 9:00 is overdue
 * after 9:00 on the 4th.
 */
const isOverdue = ({ submitted, due = dayjs(submitted).add(3, 'day') }: Todo) => dayjs(due).isBefore(now())

/**
 * The order of the cases matters: what waits for others never shows as overdue.
 */
function stateOf(todo: Todo) {
  const { finished, outcome = '已办理', isWithOthers } = todo
  if (finished) return { status: todoStatus.done, statusDesc: outcome }
  if (isWithOthers) return { status: todoStatus.withOthers, statusDesc: '审批中' }
  return { status: todoStatus.waiting, statusDesc: isOverdue(todo) ? overdue : '待办理' }
}

serve(myTodoList, signedIn, ({ queryType, condition, ...paging }, { member }) => {
  const isUnread = unreadTest(member)
  const found = tabs[queryType](member).filter(todo =>
    finds(condition, todo.title, todo.bizNo, nameOf(todo.creatorId)),
  )
  // The finished ones are sorted by the time when they were done, all others by their submission.
  const timeField = queryType === 'MY_FINISH' ? 'finished' : 'submitted'
  // Times are compared as numbers, so their written form doesn't affect the order.
  const dated = found.map(todo => ({ todo, time: +dayjs(todo[timeField]) }))
  return pageOf(orderBy(dated, ['time'], ['desc']), paging, ({ todo }) => ({
    id: idOf(todo),
    bizTypeDesc: todo.bizTypeDesc,
    title: todo.title,
    appUrl: todo.appUrl,
    isRead: isUnread(todo) ? 'N' : 'Y',
    submitTime: dayjs(todo.submitted).format('YYYY-MM-DD HH:mm'),
    ...stateOf(todo),
  }))
})

serve(myTodoStatistics, signedIn, (_, { member }) => {
  const todos = todosOf(member)
  const pending = todos.filter(todo => !todo.finished)
  // Compares calendar days or months: at 00:10, something done at 23:50 no longer counts for
  // today.
  const finishedIn = (unit: 'day' | 'month') =>
    todos.filter(({ finished }) => finished && dayjs(finished).isSame(now(), unit)).length
  return {
    data: {
      pendingCount: pending.length,
      todayFinishCount: finishedIn('day'),
      overdueCount: pending.filter(isOverdue).length,
      monthFinishCount: finishedIn('month'),
      unReadCount: pending.filter(unreadTest(member)).length,
    },
  }
})

// The id is looked up among the member's present to-dos, so one whose title has changed meanwhile
// is refused. A mark is added only if the to-do is still unread, which avoids duplicates.
serve(myTodoRead, signedIn, ({ id }, { member }) => {
  const todo = tabs.MY_ALL(member).find(one => idOf(one) === id)
  refuseUnless(todo, '待办不存在')
  if (unreadTest(member)(todo)) readMarks.insert({ memberId: member.id, todoId: id })
})
