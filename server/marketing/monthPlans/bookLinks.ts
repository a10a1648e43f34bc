import { uniqBy } from 'es-toolkit'
import { changeTypes, type PlanChangeLogEntry } from '@/api/monthPlans'
import { nowText, thisMonth } from '@server/core/clock'
import { newId } from '@server/core/database'
import { members } from '@server/core/people'
import { canModify, customerWith, successorOf } from '@server/marketing/customerBook/customers'
import { withChange } from '@server/marketing/changes'
import { isApproved, isOf, joinedRows, labelsOf, type Plan, type PlanMarket, type PlanRow } from './plans'
import { rowForLog } from './saving'

const isAbout = (customerId: number) => (row: PlanRow) => row.customerId === customerId

/** The rows of a plan and of its change. */
const rowsOf = ({ rows, change }: Plan) => [...rows, ...(change?.rows ?? [])]

/** The plans from this month on that have a customer. */
const plansWith = ({ plans }: PlanMarket, customerId: number) =>
  plans.all(one => one.month >= thisMonth() && rowsOf(one).some(isAbout(customerId)))

/**
 * Removes a customer from the plans of his former owner, and of others who can't read him any more. The new owner plans
 * anew.
 */
function cancelRows(market: PlanMarket, customerId: number, formerId: number) {
  const { book, plans, careRows } = market
  const customer = customerWith(book, customerId)
  const others = (rows: PlanRow[]) => rows.filter(row => row.customerId !== customerId)
  for (const plan of plansWith(market, customerId)) {
    const { id, memberId, rows, canceled, change } = plan
    const mayStay = memberId !== formerId && successorOf(book, customer, memberId) === memberId
    if (mayStay || memberId === customer.accountId) continue
    plans.update(id, {
      rows: others(rows),
      canceled: uniqBy([...canceled, ...rowsOf(plan).filter(isAbout(customerId))], row => row.id),
      change: change && { ...change, rows: others(change.rows) },
    })
  }
  const cared = careRows.where('customerId', customerId).filter(one => one.month >= thisMonth())
  for (const { id, memberId } of cared)
    if (!canModify(customer, members.get(memberId)!)) careRows.update(id, { canceled: true })
}

const mergeEntry = (gone: PlanRow, stays: PlanRow, after: PlanRow[]): PlanChangeLogEntry => ({
  id: newId(),
  createTime: nowText(),
  changeType: changeTypes.edit,
  changeReason: '4',
  otherReason: `${gone.customerName}已合并到${stays.customerName}，两行计划合并，台数相加`,
  beforeChange: rowForLog(stays),
  afterChange: rowForLog(after.find(isAbout(stays.customerId))!),
})

/** Joins the rows of two merged customers in each plan. */
function joinRows({ book, plans, onJoin }: PlanMarket, fromId: number, intoId: number) {
  const labels = labelsOf(book, customerWith(book, intoId))
  const moved = (rows: PlanRow[]) =>
    joinedRows(rows.map(row => (row.customerId === fromId ? { ...row, ...labels } : row)))
  for (const plan of plans.all()) {
    const { id, rows, canceled, change } = plan
    if (![...rowsOf(plan), ...canceled].some(isAbout(fromId))) continue
    const [gone, stays] = [fromId, intoId].map(one => rows.find(isAbout(one)))
    const after = moved(rows)
    const entries = gone && stays && isApproved(plan) ? [mergeEntry(gone, stays, after)] : []
    const joined = ({ rows, changes }: Pick<Plan, 'rows' | 'changes'>) => ({
      rows: moved(rows),
      changes: [...changes, ...entries],
    })
    plans.update(id, {
      ...joined(plan),
      canceled: moved(canceled),
      change: change && { ...change, ...joined(change) },
    })
    if (!gone || !stays) continue
    const { id: keptId } = after.find(isAbout(intoId))!
    for (const follow of onJoin) follow(keptId === stays.id ? gone.id : stays.id, keptId)
  }
}

/** Joins the care rows of two merged customers: of two in a month, the one that isn't cancelled stays. */
function joinCareRows({ careRows }: PlanMarket, fromId: number, intoId: number) {
  for (const row of careRows.where('customerId', fromId)) {
    const other = careRows.where('customerId', intoId).find(isOf(row.memberId, row.month))
    const gone = other && (other.canceled ? other : row)
    if (gone) careRows.remove(gone.id)
    if (gone !== row) careRows.update(row.id, { customerId: intoId })
  }
}

/** Lets the customer book read the plans, and keeps these up to date with its customers. */
export function linkToBook(market: PlanMarket) {
  const { book } = market
  book.plans = {
    of: customerId =>
      plansWith(market, customerId)
        .map(withChange)
        .map(({ month, status }) => `${month},${status}`),
  }
  book.onHandOn.push((customerId, formerId) => cancelRows(market, customerId, formerId))
  book.onMerge.push((fromId, intoId) => {
    joinRows(market, fromId, intoId)
    joinCareRows(market, fromId, intoId)
  })
}
