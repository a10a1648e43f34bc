import { operTypes } from '@/api/workflow/audit'
import type { Stored } from './database'
import { hasRole, isWorking, members, type Member } from './people'
import { newSecret } from './secret'

// Who is asked to decide about a request, and what he has done.

/** What happens to a request, with the code and the word that the app gets for it. */
export const actTypes = {
  waiting: { operType: operTypes.waiting, operTypeDesc: '待审批' },
  submitted: { operType: operTypes.passed, operTypeDesc: '提交' },
  passed: { operType: operTypes.passed, operTypeDesc: '通过' },
  rejected: { operType: operTypes.rejected, operTypeDesc: '驳回' },
  /** Somebody else decides in place of the handler. */
  transferred: { operType: operTypes.transferred, operTypeDesc: '转办' },
  /** The handler agrees, and asks somebody else to sign too. */
  countersigned: { operType: operTypes.countersigned, operTypeDesc: '加签' },
  withdrawn: { operType: operTypes.withdrawn, operTypeDesc: '撤回' },
}
export type Act = keyof typeof actTypes

/** One person's part in a step. */
export interface Task {
  /** New each time the person is asked. */
  id: string
  account: string
  /** The job in which the person is asked. They may decide in any of theirs. */
  memberId: number
  name: string
  /**
   * Of the people who are asked in one group of a step, the first to act does so for all. Somebody without a group, who
   * got the task from a colleague, has to act himself.
   */
  group?: string
  act: Act
  comment: string
  time: string
}

export const taskOf = ({ id, domainAccount, name }: Stored<Member>, group?: string): Task => ({
  id: newSecret(),
  account: domainAccount,
  memberId: id,
  name,
  group,
  act: 'waiting',
  comment: '',
  time: '',
})

/** Leading positions within an organisation, the lowest first. Each leads those before it, too. */
export const localLeaders = ['主管', '服务经理', '站长']
const leads = (member: Member, position: string) =>
  localLeaders.includes(position) &&
  localLeaders.slice(localLeaders.indexOf(position) + 1).some(one => hasRole(member, one))

/** Who decides in place of a position that nobody else holds, or that the applicant leads. */
const superiors: Record<string, string> = {
  主管: '服务经理',
  服务经理: '站长',
  站长: 'factoryService',
  factoryService: '总经理',
}

/** Tasks for the others who hold a position. Only local leaders have to be of the applicant's own organisation. */
function tasksInPosition(position: string, applicant: Member): Task[] {
  const others = members.all(
    one => isWorking(one) && hasRole(one, position) && one.domainAccount !== applicant.domainAccount,
  )
  const colleagues = others.filter(one => one.orgId === applicant.orgId)
  const asked = colleagues.length || localLeaders.includes(position) ? colleagues : others
  return (!asked.length || leads(applicant, position)) && superiors[position]
    ? tasksInPosition(superiors[position], applicant)
    : asked.map(one => taskOf(one, position))
}

/**
 * The tasks for a position, a role or a member's id. The general manager gets that of a member who would decide about
 * himself.
 */
export function tasksFor(handler: string | number, applicant: Member) {
  if (typeof handler === 'string') return tasksInPosition(handler, applicant)
  const member = members.get(handler)!
  return member.domainAccount === applicant.domainAccount
    ? tasksInPosition('总经理', applicant)
    : [taskOf(member, 'named by id')]
}
