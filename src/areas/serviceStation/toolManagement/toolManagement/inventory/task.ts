import dayjs from 'dayjs'
import type { InventoryMainTask } from '@/api/toolManagement/inventory'

type Task = Partial<InventoryMainTask>

const dayOf = (time?: string) => time?.slice(0, 10) || '—'

export const periodOf = (task: Task) => `${dayOf(task.planStartDate)} ~ ${dayOf(task.planEndDate)}`
export const progressOf = (task: Task) => `${task.completedSubTasks ?? 0}/${task.totalSubTasks ?? 0}`
export const scopeOf = (task: Task) =>
  task.allStationFlag ? '全部直服站' : (task.stationNames?.join(', ') ?? '')

/** The same day of the next month. From January 31 that is March 3. */
export const defaultEndDate = (today: Date) =>
  dayjs(new Date(today.getFullYear(), today.getMonth() + 1, today.getDate())).format('YYYY-MM-DD')
