import { cloneDeep, differenceBy, groupBy, partition, sumBy } from 'es-toolkit'
import { unanswered, type Code, type Id } from '@/api/customerBook'
import {
  changeTypes,
  isAdded,
  isCareRow,
  isKept,
  optTypes,
  trucksOf,
  type ChangeLogReq,
  type PlanCustomer,
  type PlanIntention,
} from '@/api/monthPlans'
import { blankTransport } from '@/features/customerBook/customerForm'
import { toast } from '@/runtime/feedback'
import { isSame } from '@/utils/form'
import type { RowAnswer } from './handOvers'
import { applyTransportClear } from './transport'

/** Returns whether the row is still on the plan, and for a purchase instead of customer care. */
export const isTargetRow = (row: PlanCustomer) => isKept(row) && !isCareRow(row)
export const truckSum = (trucks: PlanIntention[], field: 'buyNum' | 'goal') =>
  sumBy(trucks, one => Number(one[field] ?? 0))

/** Leaves out the explanation in brackets. */
export const sceneName = (name = '') => name.split('（')[0] || name

/** Returns the number of trucks that are won or lost already. */
export const settledCount = (row: PlanCustomer) =>
  (row.haveOrder === 1 ? Number(row.haveOrderNum) : 0) + (row.lostOrder === 1 ? Number(row.lostOrderNum) : 0)

/** A target row while it is edited, without removed trucks. */
export type RowForm = PlanCustomer & { intentionList: PlanIntention[] }

export const formOf = (row: Partial<PlanCustomer> = {}): RowForm => ({
  optType: optTypes.added,
  customerId: '',
  customerName: '',
  goal: 0,
  totalBuyNum: 0,
  haveOrder: unanswered,
  haveOrderNum: '',
  lostOrder: unanswered,
  lostOrderBrand: '',
  lostOrderNum: '',
  buyMonth: '',
  needCompanyLeader: unanswered,
  visitFrequency: '',
  visitFrequencyNum: '15',
  customerProperty: '',
  sceneType: '',
  electricityStock: '',
  canceled: 0,
  ...blankTransport(),
  ...cloneDeep(row),
  intentionList: cloneDeep(row.intentionList ?? []).filter(isKept),
})

/** Returns the `optType` of a row that was changed. One that isn't saved yet stays "added". */
export const markOfChanged = (row: PlanCustomer) => (isAdded(row) ? optTypes.added : optTypes.changed)

/** Returns the form's trucks, marked as added, changed or removed. Marks of an earlier edit stay until the save. */
export function markedTrucks(trucks: PlanIntention[], original: PlanIntention[] = []): PlanIntention[] {
  const fields = ['buyNum', 'predictBuyCarId', 'goal', 'vehicleSalesMode', 'week', 'day'] as const
  const saved = original.filter(one => one.id)
  const marked = trucks.map(truck => {
    const before = saved.find(one => isSame(one.id, truck.id))
    if (!before) return { optType: optTypes.added, ...truck }
    const isChanged =
      before.optType === optTypes.changed || fields.some(field => !isSame(truck[field], before[field]))
    return { ...truck, optType: isChanged ? optTypes.changed : optTypes.unchanged }
  })
  const removed = saved.filter(one => !trucks.some(truck => isSame(one.id, truck.id)))
  return [...marked, ...removed.map(one => ({ ...one, optType: optTypes.removed }))]
}

/**
 * Returns the incoming entries, each with the id of the existing one that has the same key, and those saved ones that are
 * missing among them, marked as removed. `finish` completes an entry from the existing one.
 */
function synced<Entry extends { id?: Id | null; optType?: Code }>(
  incoming: Entry[],
  existing: Entry[],
  keyOf: (entry: Entry) => string,
  finish: (entry: Entry, before?: Entry) => Entry = entry => entry,
) {
  const taken = incoming.map(entry => {
    const before = existing.find(one => keyOf(one) === keyOf(entry))
    return finish(
      { ...entry, id: before?.id || '', optType: before?.id ? optTypes.changed : optTypes.added },
      before,
    )
  })
  const removed = existing.filter(one => one.id && !incoming.some(entry => keyOf(one) === keyOf(entry)))
  return [...taken, ...removed.map(one => ({ ...one, optType: optTypes.removed }))]
}

const customerKeyOf = (row: PlanCustomer) => `${row.customerId} ${row.customerName}`

/** Takes over rows of the order-dispatch table. Customers who were entered by hand stay. */
function syncedRows(incoming: PlanCustomer[], existing: PlanCustomer[]) {
  const brought = incoming.map(customerKeyOf)
  const [ofTable, others] = partition(
    existing,
    row => Boolean(row.isSyncOrderCustomer) || brought.includes(customerKeyOf(row)),
  )
  const rows = synced(incoming, ofTable, customerKeyOf, (row, before) => {
    const intentionList = synced(
      row.intentionList ?? [],
      before?.intentionList ?? [],
      one => `${one.predictBuyCarId} ${one.predictBuyCarName}`,
    )
    return applyTransportClear({ ...row, intentionList }, before)
  })
  return [...rows, ...others]
}

/** Returns the plan's rows with a form's result: targets first, then customer care. */
export function rowsAfter(rows: PlanCustomer[], answer: RowAnswer): PlanCustomer[] {
  const { changeType, selectCustomers, selectCustomerItem: row, original, appendCustomers } = answer
  const targets = rows.filter(one => !isCareRow(one))
  const cared = rows.filter(isCareRow)
  if (selectCustomers)
    return [...(appendCustomers ? syncedRows(selectCustomers, targets) : selectCustomers), ...cared]
  if (!row) return rows
  // The plan may have been loaded with the row already.
  const isShown = row.id && rows.some(one => isSame(one.id, row.id))
  if (changeType === changeTypes.add && !isShown)
    return isCareRow(row) ? [...rows, row] : [...targets, row, ...cared]
  const isOriginal = (one: PlanCustomer) =>
    !isCareRow(row) && isSame(one.customerId, (original ?? row).customerId)
  const index = rows.findIndex(one => (one.id ? isSame(one.id, row.id) : isOriginal(one)))
  return index < 0 ? [...rows, row] : rows.with(index, row)
}

/** Returns whether a target row has changes that aren't saved. */
export const isEdited = (row: PlanCustomer) => !isCareRow(row) && row.optType !== optTypes.unchanged

/**
 * Returns the stored rows with the user's edits. An edited row that was removed from the plan is dropped, unless the edit
 * has replaced its customer.
 */
export function withEdited(rows: PlanCustomer[], former: PlanCustomer[]) {
  const [cared, targets] = partition(rows, isCareRow)
  const edited = former.filter(isEdited)
  const isStored = (one: PlanCustomer) => targets.some(row => isSame(row.id, one.id))
  const added = edited.filter(one => !one.id || (one.hasChangedCustomer && !isStored(one)))
  const isAddedAgain = (row: PlanCustomer) => added.some(one => isSame(one.customerId, row.customerId))
  return [
    ...targets.flatMap(row => edited.find(one => isSame(one.id, row.id)) ?? (isAddedAgain(row) ? [] : row)),
    ...added,
    ...cared,
  ]
}

/** Returns the rows, and the customers in care who stood among the former ones only. */
export const withCared = (rows: PlanCustomer[], former: PlanCustomer[]) => [
  ...rows,
  ...differenceBy(former.filter(isCareRow), rows.filter(isCareRow), row => String(row.customerId)),
]

/** Removes a customer's target rows. Saved ones stay until the save, marked as removed. */
export const withoutCustomer = (rows: PlanCustomer[], customerId: Id, changeLogReq?: ChangeLogReq) =>
  rows.flatMap(row => {
    if (!isTargetRow(row) || !isSame(row.customerId, customerId)) return row
    return isAdded(row) ? [] : { ...row, optType: optTypes.removed, changeLogReq }
  })

/** Returns the rows for a save, without customer care, which has its own form. */
export const rowsToSave = (rows: PlanCustomer[]) =>
  rows
    .filter(row => !isCareRow(row))
    .map(row => ({
      ...row,
      intentionList: row.intentionList?.map(one => ({ ...one, week: one.weeklyPlan || one.week })),
    }))

/** Returns the sum of the targets for each model. */
export const modelTotals = (rows: PlanCustomer[]) =>
  Object.values(groupBy(rows.filter(isKept).flatMap(trucksOf), one => one.predictBuyCarId)).map(trucks => ({
    name: trucks[0].predictBuyCarName,
    goal: truckSum(trucks, 'goal'),
  }))

/** The least number of visits a month by a customer's type, and the days between them. */
const leastVisits: Record<string, [count: number, days: number]> = { A类: [3, 10], V类: [4, 7] }

/** Advises more visits where the planned ones are too few for the customer's type. */
export function adviseVisits({ typeName = '', visitFrequencyNum }: PlanCustomer) {
  const [count = 0, days] = leastVisits[typeName] ?? []
  if (Number(visitFrequencyNum) < count)
    toast(`${typeName}目标客户要求至少每${days}天拜访一次，建议设置${count}次以上`, { duration: 5000 })
}

export const blankTruck = (): PlanIntention => ({
  predictBuyCarId: '',
  predictBuyCarName: '',
  buyNum: '',
})
