import { taskStatuses } from '@/api/task'
import { codes } from '@/utils/codes'

const { underWay, finished, overdue, finishedLate, notStarted, cancelled } = taskStatuses

export const taskStates = codes([
  [underWay, '进行中'],
  [finished, '已完成', 'green'],
  [overdue, '已逾期', 'red'],
  [finishedLate, '逾期完成', 'amber'],
  [notStarted, '未开始', 'grey'],
  [cancelled, '已取消', 'grey'],
])

/** Whether a task has ended in any way. It can only be opened again. */
export const isClosed = (status?: number) =>
  status === finished || status === finishedLate || status === cancelled
