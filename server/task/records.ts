import { difference, isEqual } from 'es-toolkit'
import { imTypes, taskStatuses, type ImStatus, type ImType } from '@/api/task'
import { nowText, today } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'
import type { Call } from '@server/core/serve'
import { demoItems, demoTasks } from './demo'
import type { Task, TaskItem } from './kinds'

export const tasks = collection<Task>('tasks', demoTasks)
export const taskItems = collection<TaskItem>('taskItems', demoItems)

/** The task with this id, which must be of the caller's organisation. */
export function taskWith(id: number | string | undefined, { org }: Call) {
  const task = tasks.get(id)
  refuseUnless(task?.orgId === org.id, '任务不存在', 404)
  return task
}

/** The people who carry a task out. */
const crewOf = ({ mainOwner, undertakeUser, directOwner }: Task) =>
  [mainOwner, undertakeUser, directOwner].flat()
export const isAssigned = (task: Task, memberId: number) => crewOf(task).includes(memberId)

const peopleAtWork = (task: Task) => (task.end ? [] : crewOf(task))

/** Changes a task, and notes the time for people to whom it becomes new work: it may be handed on to them or open again. */
export function changeTask(before: Stored<Task>, changes: Partial<Task>) {
  const newcomers = difference(peopleAtWork({ ...before, ...changes }), peopleAtWork(before))
  const handedOn = { ...before.handedOn, ...Object.fromEntries(newcomers.map(id => [id, nowText()])) }
  return tasks.update(before.id, { ...changes, handedOn })
}

export const pageOfTask = ({ id }: Stored<Task>) => `/pages/task/taskDetail?projectId=${id}` as const

/** The task's number, as pages show it. */
export const numberOf = (taskId: number) => `RW${String(taskId).padStart(6, '0')}`

export const itemsOf = (taskId: number) => taskItems.where('taskId', taskId)

export const addItem = (item: Omit<TaskItem, 'createDate'>) =>
  taskItems.insert({ ...item, createDate: nowText() })

/** Decides a request, and adds that to the task's history. */
export function settle(item: Stored<TaskItem>, memberId: number, imStatus: ImStatus, imContent: string) {
  const { taskId } = item
  taskItems.update(item.id, { decided: { memberId, at: nowText(), imStatus } })
  addItem({ taskId, memberId, imType: imTypes.decision, imStatus, imContent })
}

const { confirmDate, close, changeDate, cancel, reopen } = imTypes
const decidable: ImType[] = [confirmDate, close, changeDate, cancel, reopen]

/** Whether an item is a request that waits for a decision. */
export const isUndecided = ({ imType, decided }: TaskItem) => decidable.includes(imType) && !decided
export const dateToConfirm = (taskId: number) =>
  itemsOf(taskId).find(item => item.imType === confirmDate && isUndecided(item))

/**
 * Asks to confirm the date of a task and who carries it out. If these have changed since the last time, the former
 * question is deleted, so that a form that still shows it is refused.
 */
export function askForDate({ id: taskId, checkDate, directOwner }: Stored<Task>, memberId: number) {
  const before = dateToConfirm(taskId)
  if (before?.delayDate === checkDate && isEqual(before.directOwner, directOwner)) return
  if (before) taskItems.remove(before.id)
  addItem({
    taskId,
    memberId,
    imType: imTypes.confirmDate,
    imContent: '',
    delayDate: checkDate,
    directOwner: [...directOwner],
  })
}

export function statusOf({ id, end, checkDate }: Stored<Task>) {
  if (end?.how === 'cancelled') return taskStatuses.cancelled
  const isLate = (end?.date ?? today()).slice(0, 10) > checkDate.slice(0, 10)
  if (end) return isLate ? taskStatuses.finishedLate : taskStatuses.finished
  if (isLate) return taskStatuses.overdue
  return dateToConfirm(id) ? taskStatuses.notStarted : taskStatuses.underWay
}

export const childrenOf = (id: number) => tasks.where('parentId', id)

/** The task and everything below it. */
export const treeOf = (task: Stored<Task>): Stored<Task>[] => [task, ...childrenOf(task.id).flatMap(treeOf)]

export const levelOf = ({ parentId }: Task): number => (parentId ? levelOf(tasks.get(parentId)!) + 1 : 1)
