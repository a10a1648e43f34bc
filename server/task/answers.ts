/*
 * Builds the answers about tasks: member ids become people with name and picture, and a task gets
 * its level, status and progress from itself and its subtasks. Nothing is stored here. A task's
 * answer depends on the caller, who learns of his own star but not of those of others.
 */
import { uniq } from 'es-toolkit'
import { taskRoles, type TaskImRecord, type TaskMember, type TaskPerson, type TaskRecord } from '@/api/task'
import type { Stored } from '@server/core/database'
import { departmentOf } from '@server/core/departments'
import { members, users } from '@server/core/people'
import type { Call } from '@server/core/serve'
import type { Task, TaskItem } from './kinds'
import { childrenOf, levelOf, numberOf, statusOf, tasks } from './records'

/** The members with these ids, each once. Unknown people are left out. */
export const peopleIn = (ids: (string | number)[], { org }: Call) =>
  uniq(ids.map(Number)).filter(id => members.get(id)?.orgId === org.id)

function personWith(id: number): TaskPerson {
  // The id must belong to a stored member, or this throws. Ids from a request go through
  // `peopleIn` first, which drops unknown ones.
  const { userId, name } = members.get(id)!
  return { leaderUserId: id, leaderUserName: name, leaderUserUrl: users.get(userId)!.avatar }
}

export function memberWith(id: number): TaskMember {
  const member = members.get(id)!
  return {
    ...personWith(id),
    phoneNum: users.get(member.userId)!.phone,
    leaderDeptName: departmentOf(member).name,
  }
}

/** A task as lists show it. */
export function taskAnswer(task: Stored<Task>, { member }: Call): TaskRecord {
  const { id, createdBy, departments, starredBy, end, ...fields } = task
  const children = childrenOf(id).filter(one => one.end?.how !== 'cancelled')
  // Cancelled children are already gone, so an end means finished here. Of four children, one
  // cancelled and one finished, this leaves `子任务 1/3` and a progress of 1/3. A task without
  // children stays at 0 until it is finished itself.
  const done = children.filter(one => one.end).length
  // The role fields keep their plain ids, and the people stand beside them under names such as
  // `mainOwnerList`.
  const people = Object.fromEntries(taskRoles.map(role => [`${role}List`, task[role].map(personWith)]))
  return {
    ...fields,
    ...people,
    projectId: id,
    projectNo: numberOf(id),
    parentName: tasks.get(task.parentId)?.projectName,
    level: levelOf(task),
    status: statusOf(task),
    collect: starredBy.includes(member.id) ? 1 : 0,
    subTask: children.length ? `子任务 ${done}/${children.length}` : '',
    mainOwnerDeptAll: departments.map(({ name }) => name).join(),
    projectScore: task.weight * 10,
    projectProgress: end?.how === 'finished' ? 1 : done / (children.length || 1),
    createBy: createdBy,
  }
}

/** A message, request or decision about a task, as its page shows it. */
export function itemAnswer({ id, memberId, directOwner, ...item }: Stored<TaskItem>): TaskImRecord {
  const { imType, imStatus, imContent, createDate, delayDate } = item
  const { leaderUserName: createName, leaderUserUrl: createUserPic } = personWith(memberId)
  const directOwnerList = directOwner?.map(personWith)
  return {
    imId: id,
    imType,
    imStatus,
    imContent,
    createDate,
    createName,
    createUserPic,
    delayDate,
    directOwnerList,
  }
}
