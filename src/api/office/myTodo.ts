import { get, put, type Page, type Paging } from '@/api/operation'

export interface TodoStatistics {
  pendingCount: number
  todayFinishCount: number
  overdueCount: number
  monthFinishCount: number
  unReadCount: number
}

/** The tabs of the list. */
export const todoTabs = {
  MY_ALL: '全部',
  MY_PENDING: '待办',
  MY_FINISH: '已办',
  MY_CREATE: '我发起的',
}
export type TodoQueryType = keyof typeof todoTabs

/** The home page's figures, and what the list shows first after a tap on one: its address has the figure's position. */
export const todoFigures: { name: string; count: keyof TodoStatistics; shows: TodoQueryType }[] = [
  { name: '待处理', count: 'pendingCount', shows: 'MY_PENDING' },
  { name: '今日已处理', count: 'todayFinishCount', shows: 'MY_FINISH' },
  { name: '今日超期', count: 'overdueCount', shows: 'MY_PENDING' },
  { name: '本月处理', count: 'monthFinishCount', shows: 'MY_FINISH' },
]

export const todoStatus = { waiting: 10, withOthers: 15, done: 20 }
/** The `statusDesc` of a to-do that has waited for too long. */
export const overdue = '已超期'

export interface TodoItem {
  id: number
  bizTypeDesc: string
  status: number
  statusDesc: string
  title: string
  isRead: 'Y' | 'N'
  submitTime: string
  /** The page that handles the to-do, with its query. */
  appUrl?: string
}

const pending = 'api/msg/v1/shop-app/pending'

export const myTodoStatistics = get<void, { data: TodoStatistics }>(`${pending}/my-statistics`)
/** `condition` is part of the title, of the business number or of the submitter's name. */
export const myTodoList = get<{ queryType: TodoQueryType; condition: string } & Paging, Page<TodoItem>>(
  `${pending}/my-list`,
)
export const myTodoRead = put<{ id: number }>(`${pending}/my/{id}/read`)
