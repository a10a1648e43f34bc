/*
 * Answers the list and count requests of the sales workbench, from leads that are narrowed twice:
 * first to those the caller owns or can reach, then by a `Filter`. The filters for to-dos sit in
 * tables keyed by `commissionType`, and the statistics reuse the same functions, so a count and
 * its list follow one rule. What is left goes through `found` for the search text and `pageOf` for
 * the page, where each lead is turned into a row. Apart from closing a hotline order, the handlers
 * only read.
 */
import { countBy, mapValues } from 'es-toolkit'
import { storeManagers, storeStaff } from '@/api/audience'
import * as api from '@/api/digitalMarketing/leadLists'
import { hotlineChannel } from '@/api/digitalMarketing/options'
import { revisitTypes } from '@/api/digitalMarketing/revisits'
import * as workbench from '@/api/dmcrm'
import { timeText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import {
  daysSince,
  isDone,
  isFrozen,
  isLate,
  isToCall,
  stateOf,
  waitingTransfer,
  type Lead,
  type Revisit,
} from './lead'
import { leads, ownLeads, reachable } from './records'
import { chipsOf, found, goodsOf, hotlineStatus, moveOf, summaryOf, textsOf, todoOf } from './views'

type Filter = (lead: Lead) => boolean
/**
 * Stands in for a `commissionType` that a table doesn't know, so that such a request gets an empty
 * list rather than every lead.
 */
const nothing: Filter = () => false
const inState = (state: api.LeadState) => (lead: Lead) => stateOf(lead) === state

/**
 * For requests that are open to all store staff but have a store-wide variant. Those handlers must
 * call this before they read from `reachable`.
 */
function checkManager(call: Call) {
  if (!isIn(storeManagers, call)) throw new Refusal('您没有该操作的权限', 403, 403)
}

// The to-dos, each by its `commissionType`

const { callTodos, revisitTodos, storeTodos } = workbench
type Filters = Record<number, Filter>

const calls: Filters = {
  [callTodos.first]: inState('toBeAssigned'),
  // Being followed isn't enough: the lead must also be due for a call, so the leads of this state
  // can outnumber the list.
  [callTodos.further]: lead => stateOf(lead) === 'followed' && isToCall(lead),
  [callTodos.overdue]: inState('overdue'),
}
/**
 * These look at all revisits of a lead. One with both a late revisit and another still open in
 * time is in both lists and adds to both counts.
 */
const revisits: Filters = {
  [revisitTodos.due]: lead => lead.revisits.some(one => !isDone(one) && !isLate(one)),
  [revisitTodos.overdue]: lead => lead.revisits.some(isLate),
}
const decisions: Filters = {
  [storeTodos.toAssign]: inState('wait'),
  [storeTodos.overdue]: inState('overdue'),
  [storeTodos.transfers]: lead => Boolean(waitingTransfer(lead)),
}

/**
 * `among` decides whose leads are looked at and `filters` which to-dos the numbers stand for. The
 * two must be passed as a fitting pair, as the same number may mean different things in different
 * tables.
 */
const todosAmong = (among: typeof ownLeads, filters: Filters, query: workbench.PendingQuery, call: Call) =>
  found(among(call).all(filters[query.commissionType] ?? nothing), query.nameOrPhone)

function dueRevisitOf(revisit: Revisit) {
  const { first, second, firstOverdue, secondOverdue } = workbench.dueRevisits
  const isFirst = revisit.visitType === revisitTypes.first
  // Lateness is tested first, because the visit type alone can't tell a due revisit from an
  // overdue one.
  if (isLate(revisit)) return isFirst ? firstOverdue : secondOverdue
  return isFirst ? first : second
}

serve(workbench.saleAgentList, storeStaff, (query, call) =>
  pageOf(todosAmong(ownLeads, calls, query, call), query, todoOf),
)
serve(workbench.storeAgentList, storeManagers, (query, call) =>
  pageOf(todosAmong(reachable, decisions, query, call), query, todoOf),
)
serve(workbench.getFollowUpCommission, storeStaff, (query, call) =>
  pageOf(todosAmong(ownLeads, revisits, query, call), query, lead => {
    // There is a last revisit, since both filters in `revisits` only let through leads with at
    // least one, and an unknown type lets through none.
    const revisit = lead.revisits.at(-1)!
    return {
      ...todoOf(lead),
      clueId: String(lead.id),
      visitType: revisit.visitType,
      status: dueRevisitOf(revisit),
      followUpTime: `${revisit.due} 23:59:59`,
    }
  }),
)

const { own, store } = workbench.countedLists
/**
 * The keys are the field names of the answer: `mapValues` keeps them and replaces each filter by
 * the number of leads it matches.
 */
const counted: Record<number, Record<string, Filter>> = {
  [own]: {
    firstCallCount: calls[callTodos.first],
    secondCallCount: calls[callTodos.further],
    overdueClueCount: calls[callTodos.overdue],
    followUpCommissionCount: revisits[revisitTodos.due],
    overdueFollowUpCommissionCount: revisits[revisitTodos.overdue],
  },
  [store]: {
    waitAssignCount: decisions[storeTodos.toAssign],
    overTimeAssignCount: decisions[storeTodos.overdue],
    transferApproveCount: decisions[storeTodos.transfers],
  },
}

// The audience admits all store staff, so the store's figures need the extra check. A member's own
// figures don't.
serve(workbench.agentStatistics, storeStaff, ({ type }, call) => {
  if (type === store) checkManager(call)
  const among = (type === store ? reachable : ownLeads)(call)
  return mapValues(counted[type], filter => among.all(filter).length)
})

// The lists of the workbench

const myTabOf = (lead: Lead) => api.myStates.indexOf(stateOf(lead)) + 1

// Tabs count from 1 in the order of `myStates`. A state missing there gives -1 + 1 = 0, and since
// a `reqStatus` of 0 or none switches the filter off, such a lead shows up only in the unfiltered
// list.
serve(api.getMyClueList, storeStaff, ({ reqStatus, customerData, ...page }, call) => {
  const inTab = ownLeads(call).all(lead => !reqStatus || myTabOf(lead) === reqStatus)
  const rows = pageOf(found(inTab, customerData), page, lead => {
    const [texts, goods] = [textsOf(lead), goodsOf(lead)]
    return {
      ...summaryOf(lead),
      reqStatus: myTabOf(lead),
      intentCarType: texts.intentionCarTypeName,
      workingCondition: texts.workingCondition,
      defineTag: lead.details.defineTag,
      orderGoodsName: goods.name,
      orderStatus: goods.status,
      orderNum: goods.count,
    }
  })
  return { ...rows, pageSize: page.pageSize }
})

serve(api.getPrivateClueList, storeStaff, ({ reqStatus, customerData, ...page }, call) =>
  pageOf(found(reachable(call).all(reqStatus && inState(reqStatus)), customerData), page, lead => {
    const [texts, goods] = [textsOf(lead), goodsOf(lead)]
    return {
      ...summaryOf(lead),
      reqStatus: stateOf(lead),
      intentionCarTypeName: texts.intentionCarTypeName,
      clueLabel: chipsOf(lead),
      userName: texts.salesName,
      goodsName: goods.name,
      orderStatus: goods.status,
      assignToCenterTime: timeText(lead.issued),
    }
  }),
)

/** It needs somebody today, or something has happened to it today. */
const isOfToday = (lead: Lead) =>
  [calls, decisions].flatMap(filters => Object.values(filters)).some(waits => waits(lead)) ||
  [lead.stageSince, lead.notes.at(-1)?.at].some(time => time && daysSince(time) === 0)
/**
 * A waiting transfer takes precedence over the state, which puts each lead in exactly one tab.
 */
const todayTabOf = (lead: Lead) => (waitingTransfer(lead) ? 'transfer' : stateOf(lead))

serve(api.totalClueList, storeStaff, ({ tab, ...page }, call) => {
  const inTab = reachable(call).all(lead => isOfToday(lead) && ['all', todayTabOf(lead)].includes(tab))
  return pageOf(found(inTab), page, lead => {
    // The wider type allows a lookup by any tab name. Tabs without a special number give undefined
    // and fall back to the lead's stage.
    const special: Record<string, number> = api.todayStatus
    const texts = textsOf(lead)
    return {
      ...summaryOf(lead),
      ...moveOf(lead),
      followStatus: special[todayTabOf(lead)] ?? lead.stage,
      intentCarType: texts.intentionCarTypeName,
      clueLabel: chipsOf(lead),
      followName: texts.salesName,
    }
  })
})
// As each lead has one tab, the counts by tab add up to `all`. A tab without leads is left out of
// the answer instead of being 0.
serve(api.todayClueNum, storeStaff, (_, call) => {
  const all = reachable(call).all(isOfToday)
  return { ...countBy(all, todayTabOf), all: all.length }
})

/** The least and the most days since the failure, by `timeStatus`. */
const periods = [
  [0, Infinity],
  [0, 30],
  [0, 90],
  [0, 180],
  [181, Infinity],
]

// Both bounds are inclusive. A failure 90 days ago matches `timeStatus` 2 and 3 but not 1; one 180
// days ago matches 3, and one 181 days ago matches 4 instead. An unknown `timeStatus` counts as 0,
// which has no limit.
serve(api.abortiveList, storeStaff, ({ type, timeStatus, customerData, ...page }, call) => {
  if (type === api.failedLists.store) checkManager(call)
  const [least, most] = periods[timeStatus] ?? periods[0]
  const failed = (type === api.failedLists.store ? reachable : ownLeads)(call)
    .all(inState('failed'))
    .filter(({ stageSince }) => daysSince(stageSince) >= least && daysSince(stageSince) <= most)
  // Sorting has to come before paging, or only the rows within each page would be in order.
  const latestFirst = found(failed, customerData).sort((a, b) => b.stageSince - a.stageSince)
  // `failStatus` is 1 when the lead isn't frozen for this caller and 0 when it is, so the same
  // lead can differ between members.
  return pageOf(latestFirst, page, lead => ({
    ...summaryOf(lead),
    failReason: lead.intention.failReason,
    lastFollowName: textsOf(lead).salesName,
    failStatus: Number(!isFrozen(lead, call.member.id)),
  }))
})

// The hotline

const hotlineOrders = (call: Call) => ownLeads(call).all(lead => lead.channel === hotlineChannel)
/**
 * The chat record doubles as the closed mark: an order without one, or with an empty one, is open.
 */
const isOpen = (lead: Stored<Lead>) => !lead.chatRecord

serve(workbench.fourClueList, storeStaff, ({ type, ...page }, call) => ({
  ...pageOf(
    found(hotlineOrders(call).filter(lead => type === workbench.hotlineLists.all || isOpen(lead))),
    page,
    lead => ({
      ...todoOf(lead),
      clueCreateTime: timeText(lead.created),
      crm400Status: hotlineStatus(lead),
    }),
  ),
  pageSize: page.pageSize,
}))
serve(workbench.fourClueStatistics, storeStaff, (_, call) => {
  const all = hotlineOrders(call)
  return { waitHandle: all.filter(isOpen).length, allCount: all.length }
})
// The record is trimmed before the test because a blank one would leave the order open. Once it is
// stored, `isOpen` is false and closing the order again is refused.
serve(workbench.closeOrder, storeStaff, ({ id, chatRecord }, call) => {
  const lead = reachable(call).need(id)
  refuseUnless(lead.channel === hotlineChannel && isOpen(lead), '没有可关闭的工单')
  refuseUnless(chatRecord.trim(), '请输入沟通记录')
  leads.update(lead.id, { chatRecord: chatRecord.trim() })
})
