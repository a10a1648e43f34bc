import { get, ok200, post, type Page, type Paging } from '@/api/operation'
import type { CodeOf } from '@/utils/codes'
import type { PendingClueItem } from './pending'

/** The values of `crm400Status`. */
export const hotlineStatuses = { fresh: 0, closed: 1, overdue: 2, called: 3 }

/** A lead of the hotline, as a work order. */
export interface HotlineOrder extends PendingClueItem {
  clueCreateTime?: string
  crm400Status: number
}
export const hotlineLists = { open: 100, all: 200 } as const
/** The user's own leads from the hotline. */
export const fourClueList = get<
  { type: CodeOf<typeof hotlineLists> } & Paging,
  Page<HotlineOrder> & { pageSize: number }
>('api/dmcrm/app/v1/400-clue/list')
export const fourClueStatistics = get<void, { waitHandle?: number; allCount?: number }>(
  'api/dmcrm/app/v1/400-clue/statistics/count',
  ok200,
)
/** Ends the work order with a record of the talk. The follow-up of its lead goes on. */
export const closeOrder = post<{ id: string; chatRecord: string }>(
  'api/dmcrm/app/v1/400-clue/close-by-clue-id',
)
