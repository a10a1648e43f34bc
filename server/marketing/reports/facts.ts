import { sortBy } from 'es-toolkit'
import { customerCates } from '@/api/customerBook'
import { lostOrderStatuses } from '@/api/marketing/lostOrders'
import { customerGrades, customerKinds } from '@/api/marketing/nationalReports'
import type { Stored } from '@server/core/database'
import { derived } from '@server/core/derived'
import type { Call } from '@server/core/serve'
import { contracts, quantityOf, valueOf } from '@server/marketing/contracts/contracts'
import { contractOf, priceOf, saleOrders } from '@server/marketing/contracts/orders'
import { ownerIdOf } from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import { lostOrders } from '@server/marketing/lostOrders/lostOrders'
import { isApproved } from '@server/marketing/monthPlans/plans'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesPlans } from '@server/marketing/salesPlans'
import { salesVisits } from '@server/marketing/salesVisits'
import { dayOf, isCompleted } from '@server/marketing/visits/visits'
import { isWithin, upTo, type Period } from './days'
import { poolsOf, scopeOf, type ChosenUnits, type Seller } from './scope'

// The facts that all reports count, read from the records of the other areas. Each fact has its seller. `scopeOf` says
// whose work the caller may read, and `attendance` on which days people worked.

export type Kind = (typeof customerKinds)[number]

export const kindOf = ({ type }: Pick<Customer, 'type'>): Kind => customerKinds[Number(type) - 11] ?? 'P'
export const gradeOf = ({ customerCate, level }: Customer) =>
  String(customerCate) === customerCates.person
    ? '个人'
    : (customerGrades.slice(0, 4)[Number(level) - 1] ?? '普')

const customerOf = (id: number | string | undefined) => salesMarket.customers.get(id)

/** The records that belong to these sellers, each with its seller. */
function owned<Item, Fact>(
  sellers: Seller[],
  records: Item[],
  ownerOf: (record: Item) => number,
  factOf: (record: Item) => Fact,
) {
  const byId = new Map(sellers.map(one => [one.id, one]))
  return records.flatMap(record => {
    const seller = byId.get(ownerOf(record))
    return seller ? [{ seller, ...factOf(record) }] : []
  })
}

export const customersOf = (sellers: Seller[], day: string) =>
  owned(
    sellers,
    salesMarket.customers.all(one => Boolean(ownerIdOf(one)) && isWithin(one.createTime, upTo(day))),
    one => one.accountId,
    (customer: Stored<Customer>) => ({ customer }),
  )

/** The customers of whole units on that day, also those without an owner. */
export const bookOf = (call: Call, units: ChosenUnits, day: string) => [
  ...customersOf(scopeOf(call, units), day),
  ...owned(
    poolsOf(call, units),
    salesMarket.customers.all(one => !ownerIdOf(one) && isWithin(one.createTime, upTo(day))),
    one => one.unitId!,
    (customer: Stored<Customer>) => ({ customer }),
  ),
]

/** The approved plans of the months that the period touches. */
export const plansOf = (sellers: Seller[], { from, to }: Period) =>
  owned(
    sellers,
    salesPlans.plans.all(one => isApproved(one) && isWithin(one.month, { from: from.slice(0, 7), to })),
    one => one.memberId,
    plan => ({ plan }),
  )

/** The rows of approved plans. `goal` is the number of trucks to sell in the month. */
export const targetsOf = (sellers: Seller[], period: Period) =>
  plansOf(sellers, period).flatMap(({ seller, plan: { month, rows } }) =>
    rows.flatMap(row => {
      const customer = customerOf(row.customerId)
      return customer ? [{ seller, month, row, customer, goal: Number(row.goal ?? 0) }] : []
    }),
  )

/** Returns a test for whether a customer was in a seller's plan in the month of a day. */
export function targetTest(sellers: Seller[], period: Period) {
  const planned = new Set(
    targetsOf(sellers, period).map(({ seller, customer, month }) => `${seller.id} ${customer.id} ${month}`),
  )
  return (memberId: number, customerId: number | undefined, day: string) =>
    planned.has(`${memberId} ${customerId} ${day.slice(0, 7)}`)
}

/**
 * Completed visits. If a visit wasn't asked for its harvest, an intention to buy or an agreed next step counts as one.
 */
export function visitsOf(sellers: Seller[], period: Period) {
  const isTarget = targetTest(sellers, period)
  return owned(
    sellers,
    salesVisits.visits.all(one => isCompleted(one) && isWithin(dayOf(one), period)),
    one => one.memberId,
    visit => ({
      visit,
      day: dayOf(visit),
      customer: customerOf(visit.customerId),
      isTarget: isTarget(visit.memberId, visit.customerId, dayOf(visit)),
      hasReachedGoals: (visit.goalList ?? []).every(({ flag }) => Number(flag) === 1),
      hasHarvest: String(visit.harvestFlag ?? '')
        ? Number(visit.harvestFlag) === 1
        : Number(visit.buyWill) === 1 || Boolean(visit.nextStepsContent),
    }),
  )
}

export type Purchase = 'new' | 'repeat' | 'reversal'
const kindsBefore: Record<Purchase, Kind> = { new: 'P', repeat: 'A', reversal: 'V' }

/** The kind of purchase of each contract, by its id. The first truck that leaves the plant decides. */
const purchasesByContract = derived('purchasesByContract', () => {
  const purchases = new Map<number, Purchase>()
  const buyers = new Set<number>()
  const shipped = saleOrders.all(one => Boolean(one.shippedAt))
  for (const order of sortBy(shipped, ['shippedAt'])) {
    const { id, customerId } = contractOf(order)
    if (!purchases.has(id))
      purchases.set(id, order.isReversal ? 'reversal' : buyers.has(customerId) ? 'repeat' : 'new')
    buyers.add(customerId)
  }
  return purchases
})

/** Signed contracts. `amount` is in yuan, and `kind` is the kind of customer before the contract's first truck. */
export function signingsOf(sellers: Seller[], period: Period) {
  const purchases = purchasesByContract()
  return owned(
    sellers,
    contracts.all(one => isWithin(one.signDate, period)),
    one => one.ownerId,
    contract => {
      const customer = customerOf(contract.customerId)!
      const purchase = purchases.get(contract.id)
      return {
        contract,
        day: contract.signDate!,
        customer,
        trucks: quantityOf(contract),
        kind: purchase ? kindsBefore[purchase] : kindOf(customer),
        amount: valueOf(contract),
      }
    },
  )
}

/**
 * Deliveries, one for each truck that has left the plant. `kind` is the kind of customer before the contract's first
 * truck.
 */
export function deliveriesOf(sellers: Seller[], period: Period) {
  const purchases = purchasesByContract()
  return owned(
    sellers,
    saleOrders.all(one => isWithin(one.shippedAt, period)),
    order => contractOf(order).ownerId,
    order => {
      const contract = contractOf(order)
      const purchase = purchases.get(contract.id)!
      return {
        order,
        contract,
        day: order.shippedAt!.slice(0, 10),
        customer: customerOf(contract.customerId)!,
        purchase,
        kind: kindsBefore[purchase],
        amount: priceOf(order),
      }
    },
  )
}

/** The lost orders whose reports have passed. */
export const lostOrdersOf = (sellers: Seller[], period: Period) =>
  owned(
    sellers,
    lostOrders.all(one => one.auditStatus === lostOrderStatuses.passed && isWithin(one.lostTime, period)),
    one => one.creatorId,
    report => ({
      report,
      day: report.lostTime.slice(0, 10),
      customer: customerOf(report.customerId)!,
      trucks: Number(report.quantity),
    }),
  )
