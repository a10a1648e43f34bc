/*
 * Reports the work orders that were answered late, closed late or rated poorly. Both handlers draw
 * on problemOrders, so the counts and the list behind them follow the same period, organisation
 * and department. Counts are given by department, or by handler once a department is chosen, and
 * the list can be narrowed to one handler.
 */
import dayjs from 'dayjs'
import { compact, mean } from 'es-toolkit'
import { factory } from '@/api/audience'
import * as api from '@/api/svcdesk/problem'
import { centreStaff, issueStates } from '@/api/svcdesk/workOrders'
import { timeText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { departmentOf } from '@server/core/departments'
import { pageOf } from '@server/core/lists'
import { members, nameOf, organisations } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { newestFirst, userOf } from './views'
import type { WorkOrder } from './kinds'
import { isAnsweredLate, isClosedLate, workOrders } from './workOrders'

/** Whether the reporter was dissatisfied. Questions without a star weren't rated. */
const isDissatisfied = ({ evaluation }: WorkOrder) =>
  Boolean(evaluation && mean(compact(Object.values(evaluation.value))) < 4)

/** The problems that the report counts. A problem's key is its place here. */
const problems = [isAnsweredLate, isDissatisfied, isClosedLate]
/**
 * Gives the keys of the problems found, and an empty list for none. Key 0 survives because flatMap
 * flattens away empty lists, not zeros. Stars of 5, 0 and 2 average 3.5 without the zero, which
 * adds key 1; with no stars at all the mean is NaN and nothing is added.
 */
const problemsOf = (order: Stored<WorkOrder>) => problems.flatMap((has, key) => (has(order) ? key : []))

/**
 * The department is that of the handler, looked up at the time of the report, so an order counts
 * where its present handler belongs.
 */
const deptOf = ({ handlerId }: WorkOrder) => departmentOf(members.get(handlerId)!)

/** The orders with problems in a period: of all organisations for the factory, and otherwise the caller's own. */
function problemOrders({ startTime, endTime, deptId }: api.ProblemQuery, call: Call) {
  // Both days count in full, from the first one's start to the last one's end. An unreadable date
  // becomes NaN and is refused.
  const from = +dayjs(startTime).startOf('day')
  const to = +dayjs(endTime).endOf('day')
  refuseUnless(from && to, '请选择时间范围')
  const readsAll = isIn(factory, call)
  return workOrders.all(order => {
    if (order.committed < from || order.committed > to || !problemsOf(order).length) return false
    const { id, orgId } = deptOf(order)
    // Both limits hold together: outside the factory, a department of another organisation gives
    // no orders.
    return (readsAll || orgId === call.org.id) && (!deptId || id === deptId)
  })
}

serve(api.getStatisticsToApp, centreStaff, (query, call) => {
  const rows = new Map<number, api.ProblemCountRow & { totalCount: number }>()
  for (const order of problemOrders(query, call)) {
    const { handlerId } = order
    const { id, name, orgId } = deptOf(order)
    // The key is a member's id or a department's, but never a mix, since query.deptId is the same
    // for the whole request.
    const key = query.deptId ? handlerId : id
    const names = query.deptId
      ? {
          principalAccountId: handlerId,
          principalName: nameOf(handlerId),
          userAvatar: userOf(handlerId).avatar,
        }
      : { deptId: id, deptName: orgId === call.org.id ? name : `${organisations.get(orgId)!.name} ${name}` }
    // The row is built anew for each order and takes over the count so far: 0 + 1 for the first, 1
    // + 1 for the second.
    rows.set(key, { ...names, totalCount: (rows.get(key)?.totalCount ?? 0) + 1 })
  }
  return [...rows.values()].sort((a, b) => b.totalCount - a.totalCount)
})

/** The state's code in the report, which numbers states in its own way. */
function reportedStatus({ status, evaluation }: WorkOrder) {
  const { solved, closed, inAppeal, appealDecided } = issueStates
  const codes: Record<number, number> = {
    [solved]: 3,
    [closed]: evaluation ? 5 : 6,
    [inAppeal]: 7,
    [appealDecided]: 8,
  }
  // Open orders and those with a delay, asked for or granted, have no entry and get 2.
  return codes[status] ?? 2
}

serve(api.getReportToApp, centreStaff, (query, call) => {
  const { principalAccountId } = query
  // Matches the rows by handler above, so a person's list is as long as his count for the same
  // query.
  const found = problemOrders(query, call).filter(
    one => !principalAccountId || one.handlerId === principalAccountId,
  )
  return pageOf(newestFirst(found), query, order => ({
    id: order.id,
    buyerName: order.customerName,
    bizTypeName: '咨询单',
    bizNo: order.code,
    bizStatus: reportedStatus(order),
    remark: order.content,
    startTime: timeText(order.committed),
    responseTime: order.responded ? timeText(order.responded) : undefined,
    problemType: problemsOf(order),
  }))
})
