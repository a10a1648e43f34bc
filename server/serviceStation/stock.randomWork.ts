/*
 * Checks stock against the records that move it while random work runs. One rule adds what has
 * gone out to what is in stock and expects the same totals throughout; the other expects each
 * stock row to cover what is promised from it. `goneFrom` and `promisedFrom` turn sales, repairs,
 * loans, checks and scanned deliveries into rows of store, part and quantity, which `sums` adds
 * up. A new way of moving stock needs its rows here too, or the first rule fails.
 */
import { groupBy, mapValues, pickBy, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import { returnTypes } from '@/api/serviceStation/borrowOrder'
import { checkStatus } from '@/api/serviceStation/checkOrder'
import { saleStatus } from '@/api/serviceStation/terminalSales'
import { same, type RandomWork } from '@server/randomWork'
import { scans } from './antiFake'
import { borrowOrders, returnOrders } from './borrowOrder'
import { checks } from './checkOrder/records'
import { shopOrders } from './partStation'
import { partLines } from './serviceOrder/costLines'
import { materials } from './catalogue'
import { mainStoreOf, stock, type Hold } from './stock'
import { isPaid, keptOf, sales } from './terminalSales/sales'

type Quantity = { storeId: number; materialId: number; quantity: number }

/**
 * Drops holds that name no store, as they take nothing from stock, and narrows `storeId` to a
 * number for the rest.
 */
const inStores = (holds: Hold[]) =>
  holds.flatMap(({ storeId, ...one }) => (storeId ? { ...one, storeId } : []))

/** The parts that have left a store according to the records, less those that have come back. */
const goneFrom = (): Quantity[] => [
  ...sales
    .all(isPaid)
    .flatMap(({ terms, lines }) =>
      lines
        .filter(line => !line.shares)
        .map(line => ({ ...line, storeId: Number(terms.toStorehouseId), quantity: keptOf(line) })),
    ),
  ...partLines
    .all(line => line.materialSourceType === 'STORE')
    .map(line => ({ ...line, storeId: Number(line.materialStorehouseId), quantity: line.materialQuantity })),
  ...borrowOrders
    .all(one => Boolean(one.deliverTime))
    .flatMap(({ storeId, lines }) => lines.map(line => ({ ...line, storeId }))),
  ...checks.all(one => one.status === checkStatus.done).flatMap(({ holds = [] }) => inStores(holds)),
  ...returnOrders
    .all(one => one.type === returnTypes.givenBack && Boolean(one.settleTime))
    .flatMap(({ borrowId, lines }) =>
      lines.map(line => ({
        ...line,
        storeId: borrowOrders.get(borrowId)!.storeId,
        quantity: -line.quantity,
      })),
    ),
  ...scans
    .all(one => Boolean(one.orderId))
    .map(({ orgId, orderId, materialNo }) => ({
      storeId: mainStoreOf(orgId),
      materialId: materials.only({ materialNo }).id,
      quantity: shopOrders.get(orderId)!.supplierId === orgId ? 1 : -1,
    })),
]

/** The parts that a store has to keep for unpaid sales and for deliveries. */
const promisedFrom = (): Quantity[] => [
  ...sales
    .all(one => one.status !== saleStatus.voided && !isPaid(one))
    .flatMap(({ terms, lines }) =>
      lines.filter(line => !line.shares).map(line => ({ ...line, storeId: Number(terms.toStorehouseId) })),
    ),
  ...checks.all(one => one.status === checkStatus.inApproval).flatMap(({ holds = [] }) => inStores(holds)),
  ...shopOrders.all().flatMap(({ supplierId, deliveries }) =>
    deliveries.flatMap(({ id, lines }) =>
      lines.map(({ materialId, quantity }) => {
        // Deliveries name a part by its id but scans by its number, so the number is looked up to
        // match them.
        const { materialNo } = materials.get(materialId)!
        const sent = scans.all(
          one => one.targetId === id && one.orgId === supplierId && one.materialNo === materialNo,
        )
        // Only what is still to be scanned is promised: of 5 ordered with 2 scanned, 3 remain. The
        // scanned ones already count in `goneFrom`.
        return { storeId: mainStoreOf(supplierId), materialId, quantity: quantity - sent.length }
      }),
    ),
  ),
]

/**
 * Adds up the quantities by store and part, so part 17 in store 3 has the key `3 17`.
 */
const sums = (rows: Quantity[]) =>
  mapValues(
    groupBy(rows, row => `${row.storeId} ${row.materialId}`),
    some => sumBy(some, row => row.quantity),
  )

export const randomWork: RandomWork = {
  steps: {},
  rules: {
    'stock is what came less what went': same(() => pickBy(sums([...stock.all(), ...goneFrom()]), Boolean)),
    'no stock is promised twice': () => () => {
      const promised = sums(promisedFrom())
      // Without a promise, or with a negative one, the limit is 0, so this also catches stock that
      // falls below zero.
      for (const { storeId, materialId, quantity } of stock.all())
        expect(quantity, `part ${materialId} in ${storeId}`).toBeGreaterThanOrEqual(
          Math.max(0, promised[`${storeId} ${materialId}`] ?? 0),
        )
    },
  },
}
