import { maxBy, partition, pick, uniqBy } from 'es-toolkit'
import {
  changeTypes,
  firstOfMonth,
  planStatuses,
  type PlanChangeLogEntry,
  type PlanCustomer,
  type PlanSummary,
} from '@/api/monthPlans'
import { approvals } from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import { newId, type Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { nameOf, type Member } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import {
  customerWith,
  isOwnedBy,
  isSame,
  modifiable,
  readable,
} from '@server/marketing/customerBook/customers'
import {
  dealCounts,
  goalOf,
  isApproved,
  isOf,
  joinedRows,
  labelsOf,
  monthAfter,
  monthOf,
  openMonth,
  planOf,
  thisMonth,
  visitCountOf,
  type CareRow,
  type Plan,
  type PlanMarket,
  type PlanRow,
} from './plans'
import { logged, servePlanSaving } from './saving'

const mergeEntry = (gone: PlanRow, stays: PlanRow, after: PlanRow[]): PlanChangeLogEntry => ({
  id: newId(),
  createTime: nowText(),
  changeType: changeTypes.edit,
  changeReason: '4',
  otherReason: `${gone.customerName}已合并到${stays.customerName}，两行计划合并，台数相加`,
  beforeChange: logged(stays),
  afterChange: logged(after.find(row => row.customerId === stays.customerId)!),
})

/** Tells the customer book of the plans, and follows what happens to its customers. */
function linkToBook({ book, plans, careRows, onJoin }: PlanMarket) {
  const holding = (customerId: number) =>
    plans.all(
      one =>
        one.month >= thisMonth() &&
        [...one.rows, ...(one.pending?.rows ?? [])].some(row => row.customerId === customerId),
    )

  book.plans = {
    of: customerId => holding(customerId).map(({ month, status }) => `${month},${status}`),
  }

  book.onHandOn.push((customerId, _, ownerId) => {
    const isOther = (row: PlanRow) => row.customerId !== customerId
    for (const { id, memberId, rows, canceled, pending } of holding(customerId)) {
      if (memberId === ownerId) continue
      const gone = [...rows, ...(pending?.rows ?? [])].filter(row => !isOther(row))
      plans.update(id, {
        rows: rows.filter(isOther),
        canceled: uniqBy([...canceled, ...gone], row => row.id),
        pending: pending && { ...pending, rows: pending.rows.filter(isOther) },
      })
    }
    const cared = careRows.where('customerId', customerId).filter(one => one.month >= thisMonth())
    for (const { id, memberId } of cared) if (memberId !== ownerId) careRows.update(id, { canceled: true })
  })

  book.onMerge.push((fromId, intoId) => {
    const labels = labelsOf(book, customerWith(book, intoId))
    const moved = (rows: PlanRow[]) =>
      joinedRows(rows.map(row => (row.customerId === fromId ? { ...row, ...labels } : row)))
    for (const plan of plans.all()) {
      const { id, rows, canceled, changes, pending } = plan
      const [gone, stays] = [fromId, intoId].map(one => rows.find(row => row.customerId === one))
      if (![...rows, ...canceled, ...(pending?.rows ?? [])].some(row => row.customerId === fromId)) continue
      const after = moved(rows)
      const entry = gone && stays && isApproved(plan) && mergeEntry(gone, stays, after)
      plans.update(id, {
        rows: after,
        canceled: moved(canceled),
        changes: entry ? [...changes, entry] : changes,
        pending: pending && { ...pending, rows: moved(pending.rows) },
      })
      if (!gone || !stays) continue
      const [into, other] = after.some(row => row.id === stays.id) ? [stays, gone] : [gone, stays]
      for (const hear of onJoin) hear(other.id, into.id)
    }
    for (const { id, memberId, month } of careRows.where('customerId', fromId)) {
      if (careRows.find(one => isOf(memberId, month)(one) && one.customerId === intoId)) careRows.remove(id)
      else careRows.update(id, { customerId: intoId })
    }
  })
}

const careRowOf = (
  { book }: PlanMarket,
  { id, customerId, planVisitCount }: Stored<CareRow>,
): PlanCustomer => ({
  ...labelsOf(book, customerWith(book, customerId)),
  id,
  planVisitCount,
})

function serveCareRows(market: PlanMarket) {
  const { api, audience, book, careRows } = market
  const mine = visible(careRows, '客情维护客户', (one, { member }) => one.memberId === member.id)

  const refuseWhileWaiting = ({ memberId, month }: CareRow) =>
    refuseUnless(
      planOf(market, memberId, month)?.status !== planStatuses.waiting,
      '拜访计划正在审批中，不能修改',
    )

  /** How the fleets run is demo data, which follows from their ids. */
  serve(api.getCareFigures, audience, ({ customerId }, { member }) => {
    const { id } = readable(book, customerId, member)
    const { orderCount: orderNum, deliverCount: deliverNum } = dealCounts(book, id)
    const fleetOperationalDatas = book.customers.where('sceneCustomerId', id).map(one => ({
      fleetName: one.name,
      avgTotalMileage: 180 + (one.id % 140),
      attendanceRate: 78 + (one.id % 20),
    }))
    return { orderNum, deliverNum, fleetOperationalDatas }
  })

  serve(api.saveCustomerRelationship, audience, ({ customerId, visitMonth, planVisitCount: count }, call) => {
    const { id } = modifiable(book, customerId, call.member)
    const [month, planVisitCount] = [monthOf(visitMonth), Number(count)]
    refuseUnless(Number.isInteger(planVisitCount) && planVisitCount > 0, '请选择计划拜访次数')
    const row = { memberId: call.member.id, month, customerId: id, planVisitCount, canceled: undefined }
    refuseWhileWaiting(row)
    const [before] = mine(call).all(one => one.month === month && one.customerId === id)
    return careRowOf(market, before ? careRows.update(before.id, row) : careRows.insert(row))
  })

  serve(api.deleteCustomerRelationship, audience, ({ id }, call) => {
    const row = mine(call).need(id)
    refuseWhileWaiting(row)
    careRows.remove(row.id)
  })
}

/** Answers a market's plan operations. */
export function servePlans(market: PlanMarket) {
  const { api, audience, book, visits, plans, careRows } = market
  const readablePlans = visible(
    plans,
    '拜访计划',
    ({ memberId }, { member }) => memberId === member.id || visits.manages(member.id, memberId),
  )

  function summaryOf(plan: Stored<Plan>): PlanSummary {
    const { rows } = plan.pending ?? plan
    return {
      ...pick(plan, ['id', 'status', 'submitTime', 'passTime', 'rejectTime']),
      visitMonth: firstOfMonth(plan.month),
      customerCount: rows.length,
      buyNum: market.totalOf(rows),
      changeCount: plan.changes.length,
    }
  }

  serve(api.monthVisitList, audience, ({ year, status, ...page }, { member }) => {
    const found = plans
      .all(
        one =>
          one.memberId === member.id &&
          one.month.startsWith(`${year}-`) &&
          (!status || isSame(status, one.status)),
      )
      .sort((a, b) => b.month.localeCompare(a.month))
    return pageOf(found, page, summaryOf)
  })

  serve(api.checkAddMonth, audience, (_, { member }) => {
    const month = openMonth()
    return month && !planOf(market, member.id, month) ? firstOfMonth(month) : undefined
  })

  serve(api.visitPlanDetail, audience, ({ id }, call) => {
    const plan = readablePlans(call).need(id)
    const { memberId, month } = plan
    const { rows, marketShare } = plan.pending ?? plan
    const [cancelDtos, dtos] = partition(careRows.all(isOf(memberId, month)), one =>
      Boolean(one.canceled),
    ).map(some => some.map(one => careRowOf(market, one)))
    const isOwn = memberId === call.member.id
    return {
      ...summaryOf(plan),
      goal: goalOf(market, memberId, month),
      marketShare,
      lastMonthMarketShare: planOf(market, memberId, monthAfter(month, -1))?.marketShare,
      auditId: plan.auditId,
      auditor: approvals
        .get(plan.auditId)
        ?.steps.at(-1)!
        .tasks.map(task => task.name)
        .join('、'),
      ownerName: nameOf(memberId),
      isOwn,
      canSubmit: isOwn && plan.status !== planStatuses.waiting,
      needSubmit: true,
      customerList: rows,
      canceledList: plan.canceled,
      dtos,
      cancelDtos,
    }
  })

  /** Only customers that are still his can be carried over. */
  const lastMonthRows = (member: Stored<Member>, month: string) =>
    (planOf(market, member.id, month)?.rows ?? [])
      .filter(row => isOwnedBy(customerWith(book, row.customerId), member))
      .map(row => ({
        ...row,
        ...dealCounts(book, row.customerId, month),
        visitCount: visitCountOf(visits, { memberId: member.id, month }, row.customerId),
      }))

  serve(api.getLastMonthCustomer, audience, ({ visitMonth }, { member }) =>
    lastMonthRows(member, monthOf(visitMonth)),
  )

  serve(api.getLastMonthCustomerNew, audience, ({ visitMonth }, { member }) => {
    const month = monthOf(visitMonth)
    const plan = planOf(market, member.id, month)
    const goal = goalOf(market, member.id, monthAfter(month))
    const plannedId = planOf(market, member.id, monthAfter(month))?.id
    return {
      code: 1,
      goal,
      plannedId,
      dtos: careRows
        .all(one => isOf(member.id, monthAfter(month))(one) && !one.canceled)
        .map(one => careRowOf(market, one)),
      list: lastMonthRows(member, month),
      ...(plan && market.unreviewed?.(plan)),
    }
  })

  serve(api.getChangeLogList, audience, ({ visitPlanId, ...page }, call) =>
    pageOf(readablePlans(call).need(visitPlanId).changes.toReversed(), page),
  )

  serve(api.visitPlanCustomerCheck, audience, ({ customerId, visitMonth }, { member }) => {
    const { id } = readable(book, customerId, member)
    const latest = maxBy(book.deals.of(id).customerResps ?? [], one => Date.parse(one.signDate))
    return {
      ...market.claimOn?.(id, { memberId: member.id, month: visitMonth.slice(0, 7) }),
      deliverAccrue: dealCounts(book, id).deliverCount,
      latestBuyMonth: latest?.signDate.slice(0, 7),
      latestBuyNum: latest?.totalProductCount,
    }
  })

  serve(
    api.customerTransport,
    audience,
    ({ customerId }, { member }) => readable(book, customerId, member).transport,
  )

  linkToBook(market)
  serveCareRows(market)
  servePlanSaving(market)
  return market
}
