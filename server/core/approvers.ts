import type { Task } from './approvalFlow'
import type { Stored } from './database'
import { hasLeft, holds, isWorking, members, type Member } from './people'
import { newSecret } from './secret'

// Who is asked to decide about a request, and who does so in place of somebody who has left.

/** A new task for this person. */
export const taskOf = ({ id, domainAccount, name }: Stored<Member>, position?: string): Task => ({
  id: newSecret(),
  account: domainAccount,
  memberId: id,
  name,
  position,
  act: 'waiting',
  comment: '',
  time: '',
})

/** From the lowest up. Each leads people of his own organisation only, among them those in the positions before his. */
export const localLeaders = ['主管', '服务经理', '站长']
const leads = (member: Member, position: string) =>
  localLeaders.includes(position) &&
  localLeaders.slice(localLeaders.indexOf(position) + 1).some(one => holds(member, one))

/** Who decides where there is nobody in a position, or only the applicant or those whom he leads. */
const superiors: Record<string, string> = {
  主管: '服务经理',
  服务经理: '站长',
  站长: 'factoryService',
  factoryService: '总经理',
}

function tasksIn(position: string, applicant: Member): Task[] {
  const able = members.all(
    one => isWorking(one) && holds(one, position) && one.domainAccount !== applicant.domainAccount,
  )
  const near = able.filter(one => one.orgId === applicant.orgId)
  const asked = near.length || localLeaders.includes(position) ? near : able
  return (!asked.length || leads(applicant, position)) && superiors[position]
    ? tasksIn(superiors[position], applicant)
    : asked.map(one => taskOf(one, position))
}

const tasksFor = (handler: string | number, applicant: Member) =>
  typeof handler === 'string' ? tasksIn(handler, applicant) : [taskOf(members.get(handler)!, '')]

/** Whoever asks in one organisation may be the one who decides in another. Others may have left. */
const canDecide = ({ account, memberId }: Task, applicant: Member) =>
  account !== applicant.domainAccount && !hasLeft(memberId)

/**
 * Who decides in place of somebody who has left, or who asks for it himself, where his area knows:
 * `successions.push(managersOf)`.
 */
export const successions: ((formerId: number) => (string | number)[])[] = []

/** Otherwise it is whoever holds his position by then, and has his rights. */
export function successorsOf({ id, memberId, position }: Task, applicant: Member): Task[] {
  const former = members.get(memberId)!
  const hasHisRights = (one: Task) =>
    former.roles.every(role => members.get(one.memberId)!.roles.includes(role))
  const choices = position
    ? [tasksIn(position, applicant)]
    : [
        ...successions.map(rule => rule(memberId).flatMap(one => tasksFor(one, applicant))),
        tasksIn(former.position, applicant).filter(hasHisRights),
      ]
  choices.push(tasksIn('总经理', applicant)) // who stands in for everybody at the maker's companies
  return (
    choices
      .map(tasks => tasks.filter(one => canDecide(one, applicant)))
      .find(tasks => tasks.length)
      ?.map(one => ({ ...one, id: `${id}-${one.memberId}` })) ?? []
  )
}

/** Those of whom one has to agree. */
export const askedFor = (handler: string | number, applicant: Member) =>
  tasksFor(handler, applicant).flatMap(task =>
    canDecide(task, applicant) ? task : successorsOf(task, applicant),
  )
