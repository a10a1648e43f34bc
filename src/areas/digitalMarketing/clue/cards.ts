/*
 * Turns rows of the different lead lists into the data of a `Card`: a status tag, facts under
 * their labels and, depending on the list, a level, labels and whether the lead can be called. A
 * builder first derives the state or stage of its row and then guards the facts with it, so that a
 * fact which doesn't apply becomes a falsy value. Own and private leads share `statusOf` and
 * `timesOf`, while the other lists take their tags from stage or revisit codes.
 */
import {
  myStates,
  referralAudits,
  referralStatus,
  todayStatus,
  type ClueSummary,
  type LeadState,
  type MyClue,
  type PrivateClue,
  type Referral,
  type TodayClue,
} from '@/api/digitalMarketing/leadLists'
import { defineTagStrToArr, frozenDays, stages, valuesOf } from '@/api/digitalMarketing/leads'
import { revisitStatuses, revisitTypes, type RevisitRow } from '@/api/digitalMarketing/revisits'
import { dueRevisits } from '@/api/digitalMarketing/pending'
import type { Card } from '@/areas/digitalMarketing/components/LeadCard.vue'
import { leadStages, revisitStates, revisitsDone, stageTag } from '@/areas/digitalMarketing/components/stages'
import { codes } from '@/utils/codes'
import { cutNextFollowTime } from '@/utils/dates'
import { IntentionCarTypeHandle } from '@/utils/format'

// The card of a lead, for each list.

export const states = codes([
  ['wait', '待分配', 'amber'],
  ['toBeAssigned', '待跟进', 'amber'],
  ['followed', '跟进中', 'blue'],
  ['ordered', '已成单', 'green'],
  ['overdue', '已逾期', 'violet'],
  ['failed', '暂败', 'grey'],
])

/** The stage, in the colour of the state. */
function statusOf(row: ClueSummary, state?: LeadState) {
  // The last day of `frozenDays` still counts as frozen, and so does a failed lead without a
  // `failDay`, which is read as day 0.
  const isFrozen = state === 'failed' && (row.failDay ?? 0) <= frozenDays
  return state && { text: stageTag(row).text + (isFrozen ? '·冻结中' : ''), tone: states.tone(state) }
}

/**
 * Day 0 gives "0 天", while a missing or negative count gives `false`.
 */
const inDays = (days?: number) => days !== undefined && days >= 0 && `${days} 天`
const move = (from = '', to = '') => `${from} → ${to}`

/**
 * At most one of these is filled, since each belongs to a different state. A `failDay` of 0 comes
 * through as the number 0, a missing one as `false`.
 */
const timesOf = (row: ClueSummary, state?: LeadState) => ({
  暂败天数: state === 'failed' && (row.failDay ?? -1) >= 0 && row.failDay,
  下次跟进时间: state === 'followed' && cutNextFollowTime(row.nextFollowTime),
  逾期天数: state === 'overdue' && inDays(row.overdueDay),
  分配时间: state === 'toBeAssigned' && row.assignTime,
})

type OrderStatusText = (code?: string) => string | undefined

export function myClueCard(row: MyClue, orderStatusText: OrderStatusText): Card {
  // `reqStatus` counts from 1 and the list from 0, so 2 reads `myStates[1]`. A number beyond the
  // list gives `undefined`, and the card then has no status.
  const state: LeadState | undefined = myStates[row.reqStatus - 1]
  const isOver = state === 'ordered' || state === 'failed'
  const isKnown = !isOver && state !== 'toBeAssigned'
  // An ordered lead can lack its order data. The order facts need a goods name or an order status.
  const isOrdered = state === 'ordered' && Boolean(row.orderGoodsName || row.orderStatus)
  // An order status that `orderStatusText` can't name becomes a blank, which is truthy, unlike the
  // `false` of a fact that doesn't apply.
  return {
    status: statusOf(row, state),
    callable: state !== 'overdue' && state !== 'failed',
    level: isKnown && row.intentLevel,
    labels: !isOver && [...valuesOf(row.workingCondition), ...defineTagStrToArr(row.defineTag)],
    facts: {
      意向车型: isKnown && IntentionCarTypeHandle(row.intentCarType),
      暂败原因: state === 'failed' && row.failReasonName,
      跟进备注: !isOver && row.followRemark,
      订单商品名称: isOrdered && row.orderGoodsName,
      订单状态: isOrdered && row.orderStatus && (orderStatusText(row.orderStatus) ?? ' '),
      订单数量: isOrdered && row.orderNum,
      ...timesOf(row, state),
    },
  }
}

/**
 * `reqStatus` is the name of a state here, so no lookup by number is needed. Unlike on the card of
 * an own lead, an ordered lead keeps its labels and its remark.
 */
export function privateCard(row: PrivateClue, orderStatusText: OrderStatusText): Card {
  const state = row.reqStatus
  const hasFailed = state === 'failed'
  const isKnown = !hasFailed && state !== 'toBeAssigned' && state !== 'ordered'
  return {
    status: statusOf(row, state),
    level: isKnown && row.intentLevel,
    labels: !hasFailed && row.clueLabel,
    facts: {
      意向车型: isKnown && IntentionCarTypeHandle(row.intentionCarTypeName),
      暂败原因: hasFailed && row.failReasonName,
      跟进人: !hasFailed && row.userName,
      跟进备注: !hasFailed && row.followRemark,
      订单商品名称: state === 'ordered' && row.goodsName,
      订单状态: state === 'ordered' && orderStatusText(row.orderStatus),
      ...timesOf(row, state),
      下发时间: state === 'wait' && row.assignToCenterTime,
    },
  }
}

export function todayCard(row: TodayClue): Card {
  const stage = row.followStatus
  const hasFailed = stage === stages.failed
  // Stages compare as rising numbers: the first call is included, a won deal is not.
  const isFollowed = stage >= stages.firstCall && stage < stages.won
  const isMoving = stage === todayStatus.transfer
  // A failed lead without a `failDay` shows 0 days here, where `timesOf` would give `false`.
  return {
    status: stageTag(row),
    callable: ![stages.waiting, stages.failed, todayStatus.overdue].includes(stage),
    level: isFollowed && row.intentLevel,
    labels: row.clueLabel,
    facts: {
      意向车型: isFollowed && IntentionCarTypeHandle(row.intentCarType),
      暂败原因: hasFailed && row.failReasonName,
      上牌地点: isMoving && row.targetAddress,
      提车门店: isMoving && move(row.beforeCenterName, row.targetCenterName),
      跟进人: row.followName,
      跟进备注: !hasFailed && row.followRemark,
      暂败天数: hasFailed && (row.failDay ?? 0),
      分配时间: stage === stages.assigned && row.assignTime,
      下次跟进时间: isFollowed && cutNextFollowTime(row.nextFollowTime),
      逾期天数: stage === todayStatus.overdue && inDays(row.overdueDay),
    },
  }
}

export function referralCard(row: Referral, ofStore: boolean): Card {
  // Outside the store's view, a waiting audit outranks the `followStatus` of the row. For a store,
  // `followStatus` alone counts.
  const status =
    !ofStore && row.auditStatus === referralAudits.waiting ? referralStatus.inApproval : row.followStatus
  // Tests the resulting status and not the audit, because `followStatus` itself can also say that
  // a referral is in approval.
  const isMoving = !ofStore && status === referralStatus.inApproval
  // The order and follower facts come as one group, which hangs on a single name: the recommender
  // for a store, the following centre otherwise. Without that name the spread adds no keys.
  return {
    status: leadStages.tag(status),
    facts: {
      上牌地点: isMoving && (row.registrationBeforeName || ' '),
      提车门店: isMoving && move(row.beforeCenterName, row.targetCenterName),
      ...((ofStore ? row.recommenderName : row.followCenterName) && {
        订单商品名称: row.orderCommodityName,
        订单数量: row.orderNum,
        推荐人: ofStore && row.recommenderName,
        暂败原因: row.failReason,
        跟进方: row.followCenterName,
      }),
    },
  }
}

type Revisit = Partial<RevisitRow> & Pick<RevisitRow, 'visitType'>

/** A revisit without a status counts as open. */
export const isOpenRevisit = ({ visitStatus = revisitStatuses.untried }: Revisit) =>
  visitStatus === revisitStatuses.untried || visitStatus === revisitStatuses.missed

/** By the revisit's type: its state while it is open, overdue, and done. */
const revisitStateCodes: Record<number, number[]> = {
  [revisitTypes.first]: [dueRevisits.first, dueRevisits.firstOverdue, dueRevisits.second],
  [revisitTypes.second]: [dueRevisits.second, dueRevisits.secondOverdue, revisitsDone],
}

/**
 * Overdue is tested first, then open, and what remains takes the last code. A first revisit that
 * is neither therefore shows the second one as due. A type without codes passes `undefined` to
 * `tag`.
 */
export const revisitCard = (row: Revisit, namesFollower: boolean): Card => ({
  status: revisitStates.tag(
    revisitStateCodes[row.visitType]?.[row.overdue === 1 ? 1 : isOpenRevisit(row) ? 0 : 2],
  ),
  callable: true,
  facts: {
    车辆信息: IntentionCarTypeHandle(row.intentionCarTypeName) || '暂无',
    跟进人: namesFollower && row.salesName,
    跟进备注: row.remark,
    应回访时间: row.nextVisitTime,
  },
})
