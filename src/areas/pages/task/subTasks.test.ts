/*
 * Checks how `subTasksInOrder` orders and filters the tasks around task '1'.
 */
import { expect, it } from 'vitest'
import type { TaskRecord } from '@/api/task'
import { subTasksInOrder } from './subTasks'

/**
 * Only the three fields that the function reads, hence the cast. Ids may be numbers or text.
 */
const task = (projectId: number | string, parentId: number | string, level: number) =>
  ({ projectId, parentId, level }) as TaskRecord

it.each([
  [
    'each below its own, the latest first',
    [task(2, 1, 2), task(3, 1, 2), task(4, 2, 3), task(5, 2, 3)],
    [2, 5, 4, 3],
  ],
  ['without the task itself', [task('1', 9, 2), task(2, 1, 3)], [2]],
  ['without those that stand alone or too deep', [task(2, '', 1), task(3, 1, 99), task(4, 1, 98)], [4]],
  ['an unknown parent: at the end', [task(2, 1, 2), task(4, 77, 3), task(3, 1, 2)], [2, 3, 4]],
])('orders sub-tasks: %s', (_, tree, ids) => {
  expect(subTasksInOrder(tree, '1').map(({ projectId }) => projectId)).toEqual(ids)
})
