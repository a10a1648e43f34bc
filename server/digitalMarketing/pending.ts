/*
 * Decides which leads wait for somebody to act, and answers with lists of them and with their
 * counts. Both take their filters from the same tables, so a count and the list behind it follow
 * one rule. Calls and revisits are looked up among the caller's own leads, a store's decisions
 * among all that he can reach.
 */
import { mapValues } from 'es-toolkit'
import { storeManagers, storeStaff } from '@/api/audience'
import * as api from '@/api/digitalMarketing/pending'
import { revisitTypes } from '@/api/digitalMarketing/revisits'
import { pageOf } from '@server/core/lists'
import { serve, type Call } from '@server/core/serve'
import { inState, isDone, isLate, isToCall, stateOf, waitingTransfer, type Lead, type Revisit } from './lead'
import { checkManager, ownLeads, reachableLeads } from './records'
import { byRevisit, foundLeads, todoOf } from './views'

type Filter = (lead: Lead) => boolean
/**
 * Stands in for an unknown `commissionType`, which therefore gives an empty list and not all
 * leads.
 */
const nothing: Filter = () => false

/** The filters by their `commissionType`. */
type Filters = Record<number, Filter>
const { callTodos, revisitTodos, storeTodos } = api

const calls: Filters = {
  [callTodos.first]: inState('toBeAssigned'),
  [callTodos.further]: lead => stateOf(lead) === 'followed' && isToCall(lead),
  [callTodos.overdue]: inState('overdue'),
}
const revisits: Filters = {
  // Looks at each revisit by itself, so a lead with one late and one open revisit is in both
  // lists.
  [revisitTodos.due]: lead => lead.revisits.some(one => !isDone(one) && !isLate(one)),
  [revisitTodos.overdue]: lead => lead.revisits.some(isLate),
}
const decisions: Filters = {
  [storeTodos.toAssign]: inState('wait'),
  [storeTodos.overdue]: inState('overdue'),
  [storeTodos.transfers]: lead => Boolean(waitingTransfer(lead)),
}

/**
 * Revisits don't count here: a won lead with nothing but a revisit due isn't pending.
 */
export const isPending = (lead: Lead) =>
  [calls, decisions].flatMap(filters => Object.values(filters)).some(waits => waits(lead))

/**
 * `among` sets whose leads are searched, `filters` what they wait for. The search text narrows
 * only the lists, not the counts of `agentStatistics`.
 */
const todosAmong = (among: typeof reachableLeads, filters: Filters, query: api.PendingQuery, call: Call) =>
  foundLeads(among(call).all(filters[query.commissionType] ?? nothing), query.nameOrPhone)

function dueRevisitOf(revisit: Revisit) {
  const { first, second, firstOverdue, secondOverdue } = api.dueRevisits
  const isFirst = revisit.visitType === revisitTypes.first
  // Being late is checked first, since a late revisit has a status of its own for each of the two
  // visits.
  if (isLate(revisit)) return isFirst ? firstOverdue : secondOverdue
  return isFirst ? first : second
}

serve(api.saleAgentList, storeStaff, (query, call) =>
  pageOf(todosAmong(ownLeads, calls, query, call), query, todoOf),
)
serve(api.storeAgentList, storeManagers, (query, call) =>
  pageOf(todosAmong(reachableLeads, decisions, query, call), query, todoOf),
)
serve(api.getFollowUpCommission, storeStaff, (query, call) =>
  pageOf(byRevisit(todosAmong(ownLeads, revisits, query, call)), query, lead => {
    // There is a last revisit, because both filters in `revisits` need at least one, and an
    // unknown type finds no leads.
    const revisit = lead.revisits.at(-1)!
    const { id: clueId, ...todo } = todoOf(lead)
    return {
      ...todo,
      clueId,
      visitType: revisit.visitType,
      status: dueRevisitOf(revisit),
      followUpTime: `${revisit.due} 23:59:59`,
    }
  }),
)

const { own, store } = api.countedLists
/**
 * The inner keys are the field names of the answer; `mapValues` keeps them and puts a count in
 * place of each filter.
 */
const countedFilters: Record<number, Record<string, Filter>> = {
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

serve(api.agentStatistics, storeStaff, ({ type }, call) => {
  // The operation is open to all store staff, but the store's counts are for managers. Without
  // this check a consultant would get counts of his own leads as if they were the store's.
  if (type === store) checkManager(call)
  const among = (type === store ? reachableLeads : ownLeads)(call)
  return mapValues(countedFilters[type], filter => among.all(filter).length)
})
