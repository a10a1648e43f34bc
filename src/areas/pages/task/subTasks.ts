/*
 * Puts a flat list of tasks into the order of their tree, parents before children because it is
 * sorted by level.
 */
import { sortBy } from 'es-toolkit'
import type { TaskRecord } from '@/api/task'
import { isSame } from '@/utils/form'

const deepestLevel = 98

/** A task's sub-tasks, each directly below the one that it belongs to. */
export function subTasksInOrder(tree: readonly TaskRecord[], taskId: string) {
  const placed: TaskRecord[] = []
  const levels = tree.filter(({ parentId, level }) => parentId && level >= 0 && level <= deepestLevel)
  for (const task of sortBy(levels, ['level'])) {
    const parentAt = placed.findLastIndex(({ projectId }) => projectId === task.parentId)
    // Tasks without a placed parent go to the end. After 2 and 3, adding 4 and 5 below 2 gives 2,
    // 5, 4, 3.
    placed.splice(parentAt < 0 ? placed.length : parentAt + 1, 0, task)
  }
  return placed.filter(({ projectId }) => !isSame(projectId, taskId))
}
