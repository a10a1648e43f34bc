import type { ImStatus, ImType, TaskRecord, TaskRole } from '@/api/task'

type Texts =
  | 'projectName'
  | 'projectBelongName'
  | 'projectDesc'
  | 'projectSource'
  | 'checkDate'
  | 'projectStartDept'
  | 'projectStartDeptName'

/** A department that carries a task out. */
export interface Department {
  id?: string
  name: string
}

/** A task. People are members of its organisation, by their ids. */
export interface Task extends Pick<TaskRecord, Texts>, Record<TaskRole, number[]> {
  orgId: number
  parentId?: number
  createdBy: number
  departments: Department[]
  starredBy: number[]
  subjectId: string
  weight: number
  /** Missing while there is work to do. */
  end?: { how: 'finished' | 'cancelled'; date: string }
  /** The times at which people got the task who didn't have it from the start. */
  handedOn?: Record<number, string>
}

/** A message, a request or a decision about a task. */
export interface TaskItem {
  taskId: number
  memberId: number
  imType: ImType
  imStatus?: ImStatus
  imContent: string
  createDate: string
  delayDate?: string
  directOwner?: number[]
  /** The decision of a request. The end of a task also decides its open ones. */
  decided?: { memberId: number; at: string; imStatus: ImStatus }
}
