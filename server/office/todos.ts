import type { Dayjs } from 'dayjs'
import { isEqual } from 'es-toolkit'
import type { TodoItem } from '@/api/office/myTodo'
import { link } from '@/runtime/pages'
import { openTasks, type Approval } from '@server/core/approvalFlow'
import { allApprovals, approvals, approvalWatchers } from '@server/core/approvals'
import { acts } from '@server/core/approvers'
import { now } from '@server/core/clock'
import { collection, type Collection, type Stored } from '@server/core/database'
import { members, type Member } from '@server/core/people'
import { push, pushOutcome } from '@server/core/push'
import { callWatchers } from '@server/core/serve'

// What waits isn't stored: it is read from the records, so it can't outlast them.

type Time = string | number | Dayjs

/** Something that a member has to do, or has done. */
export interface Todo extends Pick<TodoItem, 'bizTypeDesc' | 'title' | 'appUrl'> {
  bizNo: string
  /** The member who has asked for it, if one has. */
  creatorId?: number
  /** Whose work it is. Whoever does or decides it for a colleague reads at once for whom. */
  ownerId?: number
  submitted: Time
  /** Three days after its submission when left out. */
  due?: Time
  finished?: Time
  /** Somebody else does it, and this member waits for that. */
  isWithOthers?: true
  /** In place of "已办理", once it is finished. */
  outcome?: string
  /** When and why it has come back to whoever does it. It waits from then on, and says so. */
  sentBack?: { at: Time; reason: string }
}

/** Areas tell who may no longer read what a request was about. */
export const closedTo: ((request: Approval, member: Stored<Member>) => boolean)[] = []

const pageFor = (request: Approval, member: Stored<Member>) =>
  closedTo.some(isClosed => isClosed(request, member)) ? undefined : request.appUrl

/** How a request has ended, or what somebody has done with it. */
const outcomeOf = (act: keyof typeof acts) => `已${acts[act].operTypeDesc}`

/** The same for what is decided without one. */
export const decidedAs = (isGranted: boolean) => outcomeOf(isGranted ? 'passed' : 'rejected')

const aboutRequest = ({ id, kind, title, appUrl, applicantId, createTime }: Stored<Approval>): Todo => ({
  bizTypeDesc: kind,
  bizNo: `SP${id}`,
  title,
  appUrl,
  creatorId: applicantId,
  submitted: createTime,
})

/** Somebody with several jobs finds a request in the organisation where its page opens. */
const requestsTo = (member: Stored<Member>) =>
  allApprovals().flatMap(request => {
    const todo = () => ({ ...aboutRequest(request), ownerId: request.applicantId })
    // Since the last step, which has brought it to him.
    if (openTasks(request).some(task => task.memberId === member.id))
      return { ...todo(), submitted: request.log.at(-1)!.time }
    const decision = request.log.findLast(
      ({ memberId, act }) => memberId === member.id && act !== 'submitted' && act !== 'withdrawn',
    )
    if (!decision) return []
    const { time: finished, act } = decision
    return { ...todo(), appUrl: pageFor(request, member), finished, outcome: outcomeOf(act) }
  })

function pageForApplicant(request: Approval) {
  const page = pageFor(request, members.get(request.applicantId)!)
  return page && (request.applicantUrl ?? page)
}

/** Why it was refused, if it was. */
export const refusalOf = ({ state, log }: Approval) =>
  (state === 'rejected' && log.at(-1)!.comment) || undefined

/** The reason, behind a title. */
export function refusedBecause(request: Approval) {
  const reason = refusalOf(request)
  return reason ? `：${reason}` : ''
}

/** For the `sentBack` of what somebody was refused to end. */
export const sentBackBy = (request: Approval | undefined): Todo['sentBack'] =>
  request?.state === 'rejected'
    ? { at: request.log.at(-1)!.time, reason: `${request.kind}被驳回${refusedBecause(request)}` }
    : undefined

export const requestsFrom = ({ id }: Stored<Member>): Todo[] =>
  allApprovals()
    .filter(request => request.applicantId === id)
    .map(request => ({
      ...aboutRequest(request),
      title: request.title + refusedBecause(request),
      appUrl: pageForApplicant(request),
      isWithOthers: true,
      ...(request.state !== 'waiting' && { finished: request.log.at(-1)!.time }),
      outcome: outcomeOf(request.state),
    }))

/** What was refused opens as it does from the to-do that it leaves: where its applicant can change it. */
function pageToChange(request: Stored<Approval>) {
  const sentBack = sentBackBy(request)
  if (!sentBack) return
  const { bizNo } = aboutRequest(request)
  const isAboutIt = (one: Todo) => one.bizNo === bizNo || isEqual(one.sentBack, sentBack)
  const todos = todoSources.flatMap(source => source(members.get(request.applicantId)!))
  return todos.find(one => !one.finished && isAboutIt(one))?.appUrl
}

approvalWatchers.push((request, reason) => {
  const { state, kind, title, applicantId } = request
  const target = link(pageToChange(request) ?? pageForApplicant(request) ?? '/office/myTodo/index')
  if (state === 'passed' || state === 'rejected')
    pushOutcome(applicantId, kind, title, state === 'passed', target, refusalOf(request))
  if (reason) push(applicantId, kind, `${title} 已结束：${reason}`, target)
})

/** Those whose records don't tell themselves who has done them, and when. */
export const finishedTodos = collection<Todo & { memberId: number }>('finishedTodos')

/** How all kinds of records read as a member's to-dos. The home page asks them all. */
export const todoSources: ((member: Stored<Member>) => Todo[])[] = [requestsTo]

const areSame = (one: Todo, other: Todo) => one.bizTypeDesc === other.bizTypeDesc && one.bizNo === other.bizNo

/**
 * Says how some records of a collection read as a member's to-dos:
 *
 *     todosAbout(reservations, (some, member) => some.filter(one => waitsFor(one, member)).map(…))
 *
 * When one no longer waits after a call, the caller has done it, unless `isStillToDo` says that he has only passed it on.
 */
export function todosAbout<T extends object>(
  records: Collection<T>,
  read: (some: Stored<T>[], member: Stored<Member>) => Todo[],
  isStillToDo: (one: Stored<T>) => boolean = () => false,
) {
  todoSources.push(member => read(records.all(), member))
  callWatchers.push(call => {
    const { before, after } = records.changed()
    if (!before.length || !call.token) return
    const left = read(after, call.member)
    const passedOn = after.filter(isStillToDo).map(one => one.id)
    const ended = before.filter(one => !passedOn.includes(one.id))
    for (const todo of read(ended, call.member))
      if (!todo.finished && !left.some(one => areSame(one, todo)))
        // Without a link: the page of what waits may not show it any more.
        finishedTodos.insert({ ...todo, memberId: call.member.id, appUrl: undefined, finished: now() })
  })
}

/**
 * What was refused waits, with the reason, until it is sent again: `requestOf` tells the last request of a record for
 * which that can still happen, also if it has been saved since. It is found where it was decided, and waits for its
 * applicant, unless told otherwise.
 */
export const refusalsIn = <T extends object>(
  records: Collection<T>,
  requestOf: (one: Stored<T>) => number | undefined | false,
  pageOf: (one: Stored<T>) => string | undefined = () => undefined,
  isFor = (member: Stored<Member>, _one: Stored<T>, applicantId: number) => member.id === applicantId,
) =>
  todosAbout(records, (some, member) =>
    some.flatMap(one => {
      const request = approvals.get(requestOf(one) || undefined)
      if (request?.state !== 'rejected' || !isFor(member, one, request.applicantId)) return []
      return {
        ...aboutRequest(request),
        creatorId: undefined,
        ownerId: request.applicantId,
        title: `${request.title} 被驳回，请修改后重新提交${refusedBecause(request)}`,
        appUrl: pageOf(one) ?? request.appUrl,
        submitted: request.log.at(-1)!.time,
      }
    }),
  )
