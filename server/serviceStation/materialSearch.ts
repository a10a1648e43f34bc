import { pick, sumBy } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import * as api from '@/api/serviceStation/material'
import type { Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { serve, type Call } from '@server/core/serve'
import { availableFrom, borrowOrders } from './borrowOrder'
import { isListedPart, materials, type Part } from './catalogue'
import { toYuan } from './cents'
import { availableIn, priceIn, stock, storehouses } from './stock'

type Id = string | number

const named = (part: Stored<Part>): api.Material => ({
  ...pick(part, [
    'materialNo',
    'materialName',
    'warrantyPeriod',
    'colorType',
    'colorName',
    'unit',
    'categoryName',
  ]),
  materialId: part.id,
  sellPrice: toYuan(part.cents),
})

/** Returns a function that shows a part with its stock in a store, or in all of the caller's organisation. */
function inStore({ org }: Call, storeId?: Id) {
  const store = storehouses.get(storeId)
  const stores = store ? [store] : storehouses.where('orgId', org.id)
  const rows = stock.all(row => stores.some(({ id }) => id === row.storeId))
  return (part: Stored<Part>): api.Material => ({
    ...named(part),
    ...(store && { sellPrice: toYuan(priceIn(store.id, part.id)) }),
    supplierPaperInventory: sumBy(rows, row => (row.materialId === part.id ? row.quantity : 0)),
    storehouseInventory: sumBy(stores, ({ id }) => availableIn(id, part.id)),
  })
}

const parts = (matches: (part: Part) => boolean) => materials.all(part => isListedPart(part) && matches(part))
const search = ({ searchKey }: api.MaterialSearch) =>
  parts(part => finds(searchKey, part.materialNo, part.materialName))

/** The parts that the station's borrow orders can still give: all orders, the named ones, or the caller's own. */
function borrowed(from: Stored<Part>[], call: Call, ids: Id[] = [], onlyOwn = false) {
  const orders = borrowOrders.all(
    ({ id, orgId, memberId }) =>
      orgId === call.org.id &&
      (!ids.length || ids.map(Number).includes(id)) &&
      (!onlyOwn || memberId === call.member.id),
  )
  return from.flatMap(part => {
    const held = availableFrom(orders, part.id)
    return held ? { ...named(part), borrowerHoldQuantity: held, availableQuantity: held } : []
  })
}

const withBoth = ({ materialName, materialNo }: api.MaterialQuery) =>
  parts(part => finds(materialName, part.materialName) && finds(materialNo, part.materialNo))

serve(api.getAllMaterial, signedIn, (query, call) =>
  pageOf(withBoth(query), query, inStore(call, query.storeNewHouseId)),
)
serve(api.getColorMaterialList, signedIn, ({ materialNo, storeNewHouseId }, call) =>
  materials.all(part => part.variantOf === materialNo).map(inStore(call, storeNewHouseId)),
)
serve(api.getBorrowMaterialList, signedIn, (query, call) =>
  'searchKey' in query
    ? pageOf(borrowed(search(query), call, query.borrowIds, query.onlyInBorrow), query)
    : borrowed(withBoth(query), call, query.borrowOrderIds),
)
serve(api.getBorrowOrderMaterialList, signedIn, (query, call) =>
  pageOf(search(query), query, inStore(call, query.supplierWarehouseId)),
)
serve(api.getTerminalSellMaterialList, signedIn, (query, call) =>
  pageOf(search(query), query, inStore(call, query.toStorehouseId)),
)
serve(api.getIntentOrderMaterialList, signedIn, (query, call) =>
  query.borrowIds
    ? pageOf(borrowed(search(query), call, query.borrowIds, Boolean(query.onlyMyBorrow)), query)
    : pageOf(search(query), query, inStore(call)),
)
