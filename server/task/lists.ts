import { uniq } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import {
  cancelCollect,
  createCollect,
  getChildTasks,
  getMyTaskList,
  getProjectList,
  getTaskDetail,
  imTypes,
  taskRoles,
} from '@/api/task'
import type { Stored } from '@server/core/database'
import { dueFirst, finds, pageOf } from '@server/core/lists'
import { nameOf } from '@server/core/people'
import { serve } from '@server/core/serve'
import { itemAnswer, taskAnswer } from './answers'
import type { Task } from './kinds'
import { isAssigned, isUndecided, itemsOf, statusOf, tasks, taskWith, treeOf } from './records'

/** The tasks that each list holds for a member. */
const kinds: Record<string, (task: Task, id: number) => boolean> = {
  MY_DIRECT: isAssigned,
  MY_CREATE: (task, id) => task.createdBy === id,
  MY_SUPERVISE: (task, id) => task.supervisor.includes(id),
  MY_FINISHED: (task, id) => isAssigned(task, id) && task.end?.how === 'finished',
}

/** The texts of a task that can be searched. The first is its title in lists. */
const searchedTexts = (task: Task) => [
  `【${task.projectBelongName}】${task.projectName}`,
  task.checkDate,
  ...taskRoles.flatMap(role => task[role].map(id => nameOf(id))),
]

serve(getMyTaskList, signedIn, (query, call) => {
  const { type, collect, includeChildren, status, statusIds, projectName, search } = query
  const memberId = call.member.id
  const statuses = String(statusIds || status || '')
  const isWanted = (task: Stored<Task>) =>
    task.orgId === call.org.id &&
    (!type || kinds[type]?.(task, memberId)) &&
    (!collect || task.starredBy.includes(memberId)) &&
    (includeChildren === 'YES' || !task.parentId) &&
    (!statuses || statuses.split(',').includes(String(statusOf(task)))) &&
    finds(projectName || search, ...searchedTexts(task))
  const found = dueFirst(
    tasks.all(isWanted),
    one => !one.end,
    one => one.checkDate,
    one => one.end!.date,
  )
  const { list } = pageOf(found, query)
  return { list: list.map(task => taskAnswer(task, call)) }
})

/** The tasks that can still get sub-tasks, the latest first. */
serve(getProjectList, signedIn, (page, call) => {
  const open = tasks.all(one => one.orgId === call.org.id && !one.end).toReversed()
  return { list: pageOf(open, page).list.map(task => taskAnswer(task, call)) }
})

serve(getTaskDetail, signedIn, ({ projectId }, call) => {
  const task = taskWith(projectId, call)
  const items = itemsOf(task.id).filter(({ imType }) => imType !== imTypes.message)
  return {
    ...taskAnswer(task, call),
    approvalPendingIms: items.filter(isUndecided).map(itemAnswer),
    imChangeHistorys: items.map(itemAnswer),
    confirmationDate: items.some(({ imType }) => imType === imTypes.confirmDate) ? 1 : 0,
  }
})

serve(getChildTasks, signedIn, ({ projectId }, call) =>
  treeOf(taskWith(projectId, call)).map(task => taskAnswer(task, call)),
)

serve(createCollect, signedIn, ({ projectId }, call) => {
  const { id, starredBy } = taskWith(projectId, call)
  tasks.update(id, { starredBy: uniq([...starredBy, call.member.id]) })
})

serve(cancelCollect, signedIn, ({ projectId }, call) => {
  const { id, starredBy } = taskWith(projectId, call)
  tasks.update(id, { starredBy: starredBy.filter(one => one !== call.member.id) })
})
