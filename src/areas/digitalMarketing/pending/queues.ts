/*
 * Defines which to-do tabs a marketing role sees and how a row of each kind becomes a card. A
 * `Queue` carries what a tab needs to ask for its rows and its count, and `holds` tells which kind
 * of rows it has. The card functions pick the facts for that kind; a fact that doesn't apply is
 * given as `false`. What is known about a buyer's intention appears only once the lead has got far
 * enough.
 */
import { stages, valuesOf } from '@/api/digitalMarketing/leads'
import {
  callsEnd,
  callTodos,
  revisitTodos,
  storeTodos,
  type ClueStatistics,
  type FollowUpCommissionItem,
  type PendingClueItem,
} from '@/api/digitalMarketing/pending'
import type { MarketingRole } from '@/api/login'
import type { Card } from '@/areas/digitalMarketing/components/LeadCard.vue'
import { leadStages, revisitStates } from '@/areas/digitalMarketing/components/stages'
import { IntentionCarTypeHandle } from '@/utils/format'

/** A tab of the to-dos. */
export interface Queue {
  name: string
  /**
   * Sales calls and revisits share `salesCard`, which tells them apart by the row itself and not
   * by this field.
   */
  holds: 'assignments' | 'transfers' | 'calls' | 'revisits'
  commissionType: number
  /**
   * The field of the statistics that holds the number for this tab.
   */
  count: keyof ClueStatistics
  banner?: string
  /**
   * Cards of such a queue can't be called from, see `callable` in `salesCard`.
   */
  isOverdue?: boolean
}

/**
 * '首呼' gives a notice that begins with 首呼线索如未完成 and names the hour in `callsEnd`, so text and
 * constant can't drift apart.
 */
const recallNotice = (call: string) => `${call}线索如未完成，将会在当天${callsEnd}回收`

export const storeQueues: Queue[] = [
  { name: '待分配', holds: 'assignments', commissionType: storeTodos.toAssign, count: 'waitAssignCount' },
  {
    name: '逾期重分配',
    holds: 'assignments',
    commissionType: storeTodos.overdue,
    count: 'overTimeAssignCount',
  },
  {
    name: '转推审批',
    holds: 'transfers',
    commissionType: storeTodos.transfers,
    count: 'transferApproveCount',
  },
]
export const salesQueues: Queue[] = [
  {
    name: '首呼待办',
    holds: 'calls',
    commissionType: callTodos.first,
    count: 'firstCallCount',
    banner: recallNotice('首呼'),
  },
  {
    name: '再呼待办',
    holds: 'calls',
    commissionType: callTodos.further,
    count: 'secondCallCount',
    banner: recallNotice('再呼'),
  },
  {
    name: '已逾期',
    holds: 'calls',
    commissionType: callTodos.overdue,
    count: 'overdueClueCount',
    banner: recallNotice('首呼'),
    isOverdue: true,
  },
  { name: '回访待办', holds: 'revisits', commissionType: revisitTodos.due, count: 'followUpCommissionCount' },
  {
    name: '逾期回访',
    holds: 'revisits',
    commissionType: revisitTodos.overdue,
    count: 'overdueFollowUpCommissionCount',
  },
]

/**
 * The tabs appear in this order. Someone with both roles gets the three of the store first and
 * then the five of sales, eight in all.
 */
export const queuesOf: Record<MarketingRole, Queue[]> = {
  SALER: salesQueues,
  OWNER: storeQueues,
  OWNERPLUS: [...storeQueues, ...salesQueues],
  NONE: [],
}

/**
 * An empty text counts as missing too, hence `||` and not `??`.
 */
const orNone = (text?: string) => text || '暂无'
const modelsOf = (row: Pick<PendingClueItem, 'intentionCarTypeName'>) =>
  orNone(IntentionCarTypeHandle(row.intentionCarTypeName))
const intentionOf = (row: PendingClueItem) => ({
  level: orNone(row.intentionLevel),
  labels: valuesOf(row.defineTag),
})

/**
 * A row with a `visitType` is a revisit, whichever queue it comes from. Revisits show their models
 * as 车辆信息 along with the due time; calls show them as 意向车型, except in the queue of first calls,
 * where the intention is left out.
 */
export function salesCard(row: PendingClueItem | FollowUpCommissionItem, queue: Queue): Card {
  const isRevisit = 'visitType' in row
  const isKnown = !isRevisit && queue.commissionType !== callTodos.first
  return {
    status: isRevisit ? revisitStates.tag(row.status) : leadStages.tag(row.followStatus),
    callable: !queue.isOverdue,
    ...(isKnown && intentionOf(row)),
    facts: {
      意向车型: isKnown && modelsOf(row),
      车辆信息: isRevisit && modelsOf(row),
      跟进备注: row.remark,
      分配时间: row.assignTime,
      应回访时间: isRevisit && row.followUpTime,
    },
  }
}

export function assignmentCard(row: PendingClueItem): Card {
  // Compares stages by their numeric order: a lead that is just assigned doesn't count yet, one at
  // any higher stage does. Renumbering `stages` would change what the card shows.
  const isKnown = row.followStatus > stages.assigned
  return {
    status: leadStages.tag(row.followStatus),
    ...(isKnown && intentionOf(row)),
    facts: {
      意向车型: isKnown && modelsOf(row),
      负责人: isKnown && orNone(row.recommenderName),
      跟进备注: row.remark,
      下发时间: row.assignToCenterTime,
    },
  }
}

/**
 * Shows the intention without asking for the stage. Missing stores are filled in separately, so a
 * transfer without a target reads "A → 暂无".
 */
export const transferCard = (row: PendingClueItem): Card => ({
  status: leadStages.tag(row.followStatus),
  ...intentionOf(row),
  facts: {
    意向车型: modelsOf(row),
    上牌地点: orNone(row.targetAddress),
    提车门店: `${orNone(row.beforeCenterName)} → ${orNone(row.targetCenterName)}`,
    跟进备注: row.remark,
  },
})
