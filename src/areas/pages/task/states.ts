import { codes } from '@/utils/codes'

/** What the codes of a task's `status` mean. */
export const taskStates = codes([
  [1, '进行中'],
  [2, '已完成', 'green'],
  [3, '已逾期', 'red'],
  [4, '逾期完成', 'amber'],
  [5, '未开始', 'grey'],
  [8, '已取消', 'grey'],
])

/** Ended in one way or another: such a task can only be opened again. */
export const isClosed = (status?: number) => [2, 4, 8].includes(status!)
