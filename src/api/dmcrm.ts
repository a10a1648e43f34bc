import { get, post, type Paging } from '@/api/operation'
import type { CodeOf } from '@/utils/codes'
import type { Rows } from './digitalMarketing/leadLists'
import type { Assignment } from './digitalMarketing/leads'
import { inData } from './digitalMarketing/options'
import type { VisitType } from './digitalMarketing/revisits'

/** An entry of a list that the administrators of digital marketing keep. */
export interface ConfigOption {
  id: string
  desc?: string
  configName?: string
  attr1?: string
}

/** Type 2 holds truck models, 6 the intention levels, 15 the ways of delivery. */
export const getTypeList = get<{ typeId: number | string }, { data?: ConfigOption[] }>(
  'api/dmcrm/v1/market-clue/config',
  { login: false },
)

/** The groups of the organisation that a user belongs to. */
export const queryRoleGroup = get<{ userId: number }, { groupId: number }[] | undefined>(
  'api/org/v1/group/get-current-group',
)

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
  /** From the last call. */
  remark?: string
  assignTime?: string
  assignToCenterTime?: string
  /** The consultant in charge. */
  recommenderName?: string
  /** Of a transfer that waits. */
  targetAddress?: string
  beforeCenterName?: string
  targetCenterName?: string
  transferTime?: number
}

export const dueRevisits = { first: 0, second: 1, firstOverdue: 2, secondOverdue: 3 }

/** A buyer who waits for a revisit. */
export interface FollowUpCommissionItem extends PendingClueItem {
  clueId: string
  visitType: VisitType
  /** One of `dueRevisits`. */
  status: number
  followUpTime: string
}

export type PendingQuery = { nameOrPhone?: string; commissionType: number } & Paging

/** Leads that wait for their first call or a further one, and overdue ones. Each is a `commissionType`. */
export const callTodos = { first: 0, further: 1, overdue: 2 }
export const saleAgentList = get<PendingQuery, Rows<PendingClueItem>>(
  'api/dmcrm/app/v1/sale-manage/list-commission',
)
export const revisitTodos = { due: 0, overdue: 1 }
export const getFollowUpCommission = get<PendingQuery, Rows<FollowUpCommissionItem>>(
  'api/dmcrm/app/v1/follow-eight/follow-up-commission',
)
/** What a store's manager decides: who gets a new or an overdue lead, and whether one is transferred. */
export const storeTodos = { toAssign: 0, overdue: 1, transfers: 2 }
export const storeAgentList = get<PendingQuery, Rows<PendingClueItem>>(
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
  inData,
)

export const batchAllocation = post<Assignment, { code: number }>('api/dmcrm/app/v1/batch/assign/clue')
export const transferDecisions = { agree: 1, reject: 2 } as const
export type TransferDecision = CodeOf<typeof transferDecisions>
/** `transferTime` is that of the transfer which the manager has seen: a lead may have got another since. */
export const agreeAndRejct = get<{ clueId: string; status: TransferDecision; transferTime?: number }>(
  'api/dmcrm/app/v1/transfer/confirm',
  { repeatable: true },
)

export const hotlineStatuses = { fresh: 0, closed: 1, overdue: 2, called: 3 }

/** A lead of the hotline, as a work order. */
export interface HotlineOrder extends PendingClueItem {
  clueCreateTime?: string
  crm400Status: number
}
export const hotlineLists = { open: 100, all: 200 } as const
export const fourClueList = get<
  { type: CodeOf<typeof hotlineLists> } & Paging,
  Rows<HotlineOrder> & { pageSize: number }
>('api/dmcrm/app/v1/400-clue/list')
export const fourClueStatistics = get<void, { waitHandle?: number; allCount?: number }>(
  'api/dmcrm/app/v1/400-clue/statistics/count',
  inData,
)
export const closeOrder = post<{ id: string; chatRecord: string }>(
  'api/dmcrm/app/v1/400-clue/close-by-clue-id',
)
