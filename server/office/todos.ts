import dayjs from 'dayjs'
import { signedIn } from '@/api/audience'
import {
  myTodoList,
  myTodoRead,
  myTodoStatistics,
  type TodoItem,
  type TodoQueryType,
} from '@/api/office/office'
import { openTasks, type Approval } from '@server/core/approvalFlow'
import { approvalWatchers, waitingApprovals } from '@server/core/approvals'
import { now } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { listedActors } from '@server/core/cast'
import { finds, pageOf } from '@server/core/lists'
import { members } from '@server/core/people'
import { Refusal } from '@server/core/refusal'
import { serve } from '@server/core/serve'

/** Something that a member has to do, whichever area it comes from. */
interface Todo extends Pick<TodoItem, 'bizTypeDesc' | 'title' | 'appUrl'> {
  memberId: number
  creatorId: number
  bizNo: string
  isRead: boolean
  /** Times are in milliseconds. */
  submitted: number
  due: number
  finished?: number
}

const examples: Pick<Todo, 'bizTypeDesc' | 'title' | 'appUrl'>[] = [
  { bizTypeDesc: '行程总结', title: '昨日行程总结已生成，请查看', appUrl: '/pages/work-summary/my-summary' },
  { bizTypeDesc: '企业钱包', title: '授信账户本月账单待核对', appUrl: '/office/myWallet/bill?type=CREDIT' },
  { bizTypeDesc: '行政通知', title: '请于本周内完成年度体检预约' },
  { bizTypeDesc: '企业钱包', title: '配件采购付款待核对', appUrl: '/office/myWallet/bill?type=JSB_WALLET' },
]

const hour = 3_600_000
const isListed = (userId: number) => listedActors().some(one => one.userId === userId)

/** Each demo person gets some from a colleague. */
function exampleTodos() {
  const people = members.all(member => isListed(member.userId))
  return people.flatMap(({ id: memberId, orgId }, place) => {
    const colleagues = people.filter(one => one.orgId === orgId)
    const next = (colleagues.findIndex(one => one.id === memberId) + 1) % colleagues.length
    return Array.from({ length: 13 }, (_, index) => {
      const submitted = now() - (index * 9 + place + 1) * hour
      const isFinished = index % 3 === 2
      return {
        ...examples[index % examples.length],
        memberId,
        creatorId: colleagues[next].id,
        bizNo: `DB${memberId}${String(index + 1).padStart(3, '0')}`,
        isRead: isFinished || index > 3,
        submitted,
        due: submitted + 72 * hour,
        ...(isFinished && { finished: submitted + 8 * hour }),
      }
    })
  })
}

const askedBy = (approval: Approval) => {
  const accounts = openTasks(approval).map(task => task.account)
  return members.all(one => accounts.includes(one.domainAccount)).map(one => one.id)
}

const todoOf = ({ id, kind, title, appUrl, applicantId }: Stored<Approval>) => ({
  bizTypeDesc: kind,
  title,
  appUrl,
  bizNo: `SP${id}`,
  creatorId: applicantId,
})

const unreadSince = (submitted: number) => ({ isRead: false, submitted, due: submitted + 72 * hour })

/** No watcher has heard of the demo requests. */
const demoRequestTodos = () =>
  waitingApprovals()
    .filter(one => one.appUrl !== undefined)
    .flatMap(one =>
      askedBy(one).map(memberId => ({ ...todoOf(one), memberId, ...unreadSince(+dayjs(one.createTime)) })),
    )

export const todos = collection<Todo>('todos', () => [...exampleTodos(), ...demoRequestTodos()])

/** Says who has to act on a record now. The to-dos of all others for it are done; with nobody, all are. */
export function waitsFor(
  memberIds: number[],
  todo: Pick<Todo, 'bizNo' | 'bizTypeDesc' | 'title' | 'appUrl' | 'creatorId'>,
) {
  const open = todos.all(
    one => one.bizNo === todo.bizNo && one.bizTypeDesc === todo.bizTypeDesc && !one.finished,
  )
  for (const { id, memberId } of open)
    if (!memberIds.includes(memberId)) todos.update(id, { finished: now() })
  for (const memberId of memberIds.filter(id => !open.some(one => one.memberId === id)))
    todos.insert({ ...todo, memberId, ...unreadSince(now()) })
}

approvalWatchers.push(approval => {
  if (approval.appUrl !== undefined) waitsFor(askedBy(approval), todoOf(approval))
})

/** For to-dos that are records of their own, with their own due dates: how those of a member read here. */
export const todoSources: ((memberId: number) => Stored<Todo>[])[] = []

/** Their ids are below zero, so that none is taken for a stored one. */
const derivedFor = (memberId: number) =>
  todoSources.flatMap(source => source(memberId)).map(todo => ({ ...todo, id: -Math.abs(todo.id) }))

const queries: Record<TodoQueryType, (todo: Todo, memberId: number) => boolean> = {
  MY_ALL: ({ memberId, creatorId }, me) => memberId === me || creatorId === me,
  MY_PENDING: ({ memberId, finished }, me) => memberId === me && !finished,
  MY_FINISH: ({ memberId, finished }, me) => memberId === me && Boolean(finished),
  MY_CREATE: ({ creatorId }, me) => creatorId === me,
}

serve(myTodoList, signedIn, ({ queryType, condition, ...paging }, { member }) => {
  const found = [...todos.all(), ...derivedFor(member.id)]
    .filter(
      todo =>
        queries[queryType](todo, member.id) &&
        finds(condition, todo.title, todo.bizNo, members.get(todo.creatorId)!.name),
    )
    .sort((a, b) => b.submitted - a.submitted)
  return pageOf(found, paging, ({ id, bizTypeDesc, title, appUrl, isRead, submitted, finished }) => ({
    id,
    bizTypeDesc,
    title,
    appUrl,
    isRead: isRead ? 'Y' : 'N',
    submitTime: dayjs(submitted).format('YYYY-MM-DD HH:mm'),
    status: finished ? 20 : 10,
    statusDesc: finished ? '已办理' : '待办理',
  }))
})

serve(myTodoStatistics, signedIn, (_, { member }) => {
  const mine = [...todos.all(one => one.memberId === member.id), ...derivedFor(member.id)]
  const isSame = (unit: 'day' | 'month') => (todo: Todo) =>
    todo.finished !== undefined && dayjs(todo.finished).isSame(now(), unit)
  const pending = mine.filter(one => !one.finished)
  return {
    data: {
      pendingCount: pending.length,
      todayFinishCount: mine.filter(isSame('day')).length,
      overdueCount: pending.filter(one => one.due < now()).length,
      monthFinishCount: mine.filter(isSame('month')).length,
      unReadCount: mine.filter(one => !one.isRead).length,
    },
  }
})

serve(myTodoRead, signedIn, ({ id }, { member }) => {
  if (derivedFor(member.id).some(one => one.id === Number(id))) return
  const todo = todos.get(id)
  if (!todo || !queries.MY_ALL(todo, member.id)) throw new Refusal('待办不存在')
  if (todo.memberId === member.id) todos.update(todo.id, { isRead: true })
})
