import type { Dayjs } from 'dayjs'
import { isEqual } from 'es-toolkit'
import type { TodoItem } from '@/api/office/myTodo'
import { link } from '@/runtime/pages'
import { openTasks, type Approval } from '@server/core/approvalFlow'
import { allApprovals, approvals, approvalWatchers } from '@server/core/approvals'
import { actTypes } from '@server/core/approvers'
import { now } from '@server/core/clock'
import { collection, type Collection, type Stored } from '@server/core/database'
import { members, type Member } from '@server/core/people'
import { push, pushOutcome } from '@server/core/push'
import { callWatchers } from '@server/core/serve'

// Waiting to-dos aren't stored. They are read from the records, so they end with the record's state.

type Time = string | number | Dayjs

/** Something that a member has to do, or has done. */
export interface Todo extends Pick<TodoItem, 'bizTypeDesc' | 'title' | 'appUrl'> {
  bizNo: string
  /** The member who has asked for it, if anybody has. */
  creatorId?: number
  /** Whose work it is. If a colleague does or decides it, the to-do names this member. */
  ownerId?: number
  submitted: Time
  /** By default three days after its submission. */
  due?: Time
  finished?: Time
  /** True if the member waits for somebody else to do it. */
  isWithOthers?: true
  /** The state of a finished to-do, in place of "已办理". */
  outcome?: string
  /** When and why it was sent back to the member. It waits from then on, and its title says why. */
  sentBack?: { at: Time; reason: string }
}

type Condition = (request: Approval, member: Stored<Member>) => boolean
const linkHidingConditions: Condition[] = []

/**
 * Leaves the link out of a member's to-dos about a request whose page he can no longer open, as when its customer is
 * somebody else's by now.
 */
export const hideTodoLinkIf = (isUnreadable: Condition) => void linkHidingConditions.push(isUnreadable)

const pageFor = (request: Approval, member: Stored<Member>) =>
  linkHidingConditions.some(isUnreadable => isUnreadable(request, member)) ? undefined : request.appUrl

/** How a request has ended, or how somebody has decided: "已通过". */
const outcomeOf = (act: keyof typeof actTypes) => `已${actTypes[act].operTypeDesc}`

/** How somebody has decided something for which there is no request. */
export const decidedAs = (isGranted: boolean) => outcomeOf(isGranted ? 'passed' : 'rejected')

const aboutRequest = ({ id, kind, title, appUrl, applicantId, createTime }: Stored<Approval>): Todo => ({
  bizTypeDesc: kind,
  bizNo: `SP${id}`,
  title,
  appUrl,
  creatorId: applicantId,
  submitted: createTime,
})

/** The requests that a member decides or has decided, in the organisation in which he was asked. */
const requestsTo = (member: Stored<Member>) =>
  allApprovals().flatMap(request => {
    const todo = () => ({ ...aboutRequest(request), ownerId: request.applicantId })
    // The last step has brought the request to him.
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

/** The reason for which a request was refused, if any. */
export const refusalOf = ({ state, log }: Approval) =>
  (state === 'rejected' && log.at(-1)!.comment) || undefined

/** The reason for a refusal, as the end of a title. */
export function refusedBecause(request: Approval) {
  const reason = refusalOf(request)
  return reason ? `：${reason}` : ''
}

/** The `sentBack` of a to-do, after a request to end the work was refused. */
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

/** The page where the applicant can change what was refused, taken from his to-do about the refusal. */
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

/** Finished to-dos of records that don't store who has done them, and when. */
export const finishedTodos = collection<Todo & { memberId: number }>('finishedTodos')

/** Functions that read the records of all kinds as a member's to-dos. */
export const todoSources: ((member: Stored<Member>) => Todo[])[] = [requestsTo]

const areSame = (one: Todo, other: Todo) => one.bizTypeDesc === other.bizTypeDesc && one.bizNo === other.bizNo

/**
 * Declares how the records of a collection read as a member's to-dos:
 *
 *     todosAbout(reservations, (some, member) => some.filter(one => waitsFor(one, member)).map(…))
 *
 * When a to-do no longer waits after a call, the caller has done it. If `isStillToDo` holds, he has only handed it on.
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
    const handedOn = after.filter(isStillToDo).map(one => one.id)
    const ended = before.filter(one => !handedOn.includes(one.id))
    for (const todo of read(ended, call.member))
      if (!todo.finished && !left.some(one => areSame(one, todo)))
        // There is no link, since the member may no longer be able to open the page.
        finishedTodos.insert({ ...todo, memberId: call.member.id, appUrl: undefined, finished: now() })
  })
}

/**
 * Refused requests as to-dos for their applicants, until they are sent again. `requestOf` returns a record's last
 * request, as long as it can be sent again. `pageOf` is where that is done, by default the page of the decision.
 * `isFor` names others than the applicant.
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
