import { groupBy, sumBy } from 'es-toolkit'
import { orgs } from '@server/core/cast'
import { collection } from '@server/core/database'
import { derived } from '@server/core/derived'
import { refuseUnless } from '@server/core/refusal'
import { stationOrgs } from '@server/stations/cast'
import { materials } from './catalogue'

export const centralStoreId = 141

export const storehouses = collection<{ orgId: number; name: string }>('storehouses', () => [
  { id: 111, orgId: orgs.dealer.id, name: '岚川配件库' },
  { id: 112, orgId: orgs.dealer.id, name: '岚川服务车库' },
  { id: 131, orgId: orgs.socialStation.id, name: '澄湾配件库' },
  { id: centralStoreId, orgId: orgs.warehouse.id, name: '北岭中心库' },
  { id: 151, orgId: orgs.factory.id, name: '厂家直发库' },
  ...Object.values(stationOrgs).map(({ id: orgId, name }, place) => ({
    id: 201 + place,
    orgId,
    name: `${name.slice(0, 2)}配件库`,
  })),
])

/** The store from which a station sells and sends. */
export const mainStoreOf = (orgId: number) => storehouses.where('orgId', orgId).at(0)!.id

/** The stores that lend parts. */
export const supplierStores = () =>
  storehouses.all(({ orgId }) => orgId === orgs.warehouse.id || orgId === orgs.factory.id)

/** The quantity of each part in each store, and its price there. */
export const stock = collection<{ materialId: number; storeId: number; quantity: number; cents: number }>(
  'stock',
  () =>
    storehouses.all().flatMap(({ id: storeId, name }, place) =>
      // Small stations stock a sixth of the catalogue.
      materials
        .all(({ id, isTool }) => !isTool && (storeId < 200 || id % 6 === place % 6))
        .map(({ id: materialId, cents }) => ({
          materialId,
          storeId,
          quantity: name.includes('服务车') ? (materialId % 2) * 2 : (materialId * 11 + place * 7 + 21) % 40,
          cents,
        })),
    ),
)

/** The stock of a part in each of an organisation's stores. */
export const stockAt = (orgId: number, materialId: number) =>
  stock.where('materialId', materialId).filter(row => storehouses.get(row.storeId)!.orgId === orgId)

const rowOf = (storeId: number | undefined, materialId: number) =>
  stock.where('storeId', storeId).find(row => row.materialId === materialId)

/** The price of a part in a store, in cents. If the store doesn't stock it, this is the list price. */
export const priceIn = (storeId: number | undefined, materialId: number) =>
  (rowOf(storeId, materialId) ?? materials.get(materialId)!).cents

/** Parts in a store or of a borrow order that are kept for an unpaid sale, an undecided check or a delivery. */
export interface Hold {
  saleId?: number
  materialId: number
  quantity: number
  storeId?: number
  borrowId?: number
}

/** Functions that return the parts kept by a subject's records: `holders.push(() => validSales(…).flatMap(…))`. */
export const holders: (() => Hold[])[] = []
const holdsByPart = derived('holdsByPart', () =>
  groupBy(
    holders.flatMap(holder => holder()),
    hold => hold.materialId,
  ),
)

/** The quantity of a part that is kept in a store or of a borrow order, except for the given sale. */
export const heldBy = (
  { materialId, storeId, borrowId }: Omit<Hold, 'saleId' | 'quantity'>,
  exceptSaleId?: number,
) =>
  sumBy(holdsByPart()[materialId] ?? [], hold => {
    const isThere = borrowId ? hold.borrowId === borrowId : hold.storeId === storeId
    const isOwn = exceptSaleId !== undefined && hold.saleId === exceptSaleId
    return isThere && !isOwn ? hold.quantity : 0
  })

/** The available quantity of a part: what lies in the store, less what is kept. */
export const availableIn = (storeId: number, materialId: number, exceptSaleId?: number) =>
  (rowOf(storeId, materialId)?.quantity ?? 0) - heldBy({ storeId, materialId }, exceptSaleId)

/** Refuses a quantity of a part that is greater than what is left. */
export function refuseShortage(materialId: number, wanted: number, left: number, where = '库存') {
  const { materialName, unit } = materials.get(materialId)!
  refuseUnless(wanted <= left, `${materialName}${where}不足，仅剩${Math.max(left, 0)}${unit}`)
}

/**
 * Puts parts into a store, or takes them out if `by` is negative. Only available parts can be taken, so a record that
 * keeps some has to free these first.
 */
export function moveStock(storeId: number, materialId: number, by: number) {
  if (by < 0) refuseShortage(materialId, -by, availableIn(storeId, materialId))
  const row = rowOf(storeId, materialId)
  if (row) stock.update(row.id, { quantity: row.quantity + by })
  else stock.insert({ storeId, materialId, quantity: by, cents: materials.get(materialId)!.cents })
}
