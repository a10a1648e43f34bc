import { get, ok200, type Page, type Paging } from '@/api/operation'
import type { CodeOf } from '@/utils/codes'
import type { VisitType } from './revisits'

/** A lead that waits for somebody. */
export interface PendingClueItem {
  id: string
  name: string
  phone: string
  followStatus: number
  channelParent: string
  /** The level's text. */
  intentionLevel?: string
  intentionCarTypeName?: string
  /** Here the tags are joined by ",". */
  defineTag?: string
  /** The remark of the last call. */
  remark?: string
  assignTime?: string
  assignToCenterTime?: string
  /** The consultant in charge. */
  recommenderName?: string
  /** A waiting transfer: the truck's new place of registration, and both stores. */
  targetAddress?: string
  beforeCenterName?: string
  targetCenterName?: string
}

export const dueRevisits = { first: 0, second: 1, firstOverdue: 2, secondOverdue: 3 } as const

/** A buyer who waits for a revisit. */
export interface FollowUpCommissionItem extends Omit<PendingClueItem, 'id'> {
  clueId: string
  visitType: VisitType
  status: CodeOf<typeof dueRevisits>
  followUpTime: string
}

/** A "commission" is a to-do. */
export type PendingQuery = { nameOrPhone?: string; commissionType: number } & Paging

/** When a day's open calls become overdue. Their leads go back to the store, which hands them out anew. */
export const callsEnd = '23:30'

/** The user's leads that wait for their first call or a further one, and overdue ones. Each is a `commissionType`. */
export const callTodos = { first: 0, further: 1, overdue: 2 }
export const saleAgentList = get<PendingQuery, Page<PendingClueItem>>(
  'api/dmcrm/app/v1/sale-manage/list-commission',
)
export const revisitTodos = { due: 0, overdue: 1 }
export const getFollowUpCommission = get<PendingQuery, Page<FollowUpCommissionItem>>(
  'api/dmcrm/app/v1/follow-eight/follow-up-commission',
)
/** What a store's manager decides: who gets a new or an overdue lead, and whether one is transferred. */
export const storeTodos = { toAssign: 0, overdue: 1, transfers: 2 }
export const storeAgentList = get<PendingQuery, Page<PendingClueItem>>(
  'api/dmcrm/app/v1/sale-manage/list-store-commission',
)

export interface ClueStatistics {
  firstCallCount?: number
  secondCallCount?: number
  overdueClueCount?: number
  followUpCommissionCount?: number
  overdueFollowUpCommissionCount?: number
  waitAssignCount?: number
  overTimeAssignCount?: number
  transferApproveCount?: number
}
/** Whose lists are counted. */
export const countedLists = { own: 1, store: 2 } as const
export const agentStatistics = get<{ type: CodeOf<typeof countedLists> }, ClueStatistics | undefined>(
  'api/dmcrm/app/v1/clue-statistics/{type}',
  ok200,
)
