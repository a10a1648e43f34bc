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

const materialOf = (part: Stored<Part>): api.Material => ({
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
function withStock({ org }: Call, storeId?: Id) {
  const store = storehouses.get(storeId)
  const stores = store ? [store] : storehouses.where('orgId', org.id)
  const rows = stock.all(row => stores.some(({ id }) => id === row.storeId))
  return (part: Stored<Part>): api.Material => ({
    ...materialOf(part),
    ...(store && { sellPrice: toYuan(priceIn(store.id, part.id)) }),
    supplierPaperInventory: sumBy(rows, row => (row.materialId === part.id ? row.quantity : 0)),
    storehouseInventory: sumBy(stores, ({ id }) => availableIn(id, part.id)),
  })
}

const findParts = (matches: (part: Part) => boolean) =>
  materials.all(part => isListedPart(part) && matches(part))
/** The parts whose number or name contains the keyword. */
const partsByKeyword = ({ searchKey }: api.MaterialSearch) =>
  findParts(part => finds(searchKey, part.materialNo, part.materialName))

interface BorrowFilter {
  /** The borrow orders to take the parts from. By default these are all of the station. */
  ids?: Id[]
  /** Only the caller's own orders. */
  isOwn?: boolean
}

/** Those of the parts that the station's borrow orders can still give, with their quantities. */
function borrowedAmong(parts: Stored<Part>[], { ids = [], isOwn }: BorrowFilter, call: Call) {
  const orders = borrowOrders.all(
    ({ id, orgId, memberId }) =>
      orgId === call.org.id &&
      (!ids.length || ids.map(Number).includes(id)) &&
      (!isOwn || memberId === call.member.id),
  )
  return parts.flatMap(part => {
    const held = availableFrom(orders, part.id)
    return held ? { ...materialOf(part), borrowerHoldQuantity: held, availableQuantity: held } : []
  })
}

/** The parts that fit a name and a number, which are both optional. */
const partsByNameAndNo = ({ materialName, materialNo }: api.MaterialQuery) =>
  findParts(part => finds(materialName, part.materialName) && finds(materialNo, part.materialNo))

serve(api.getAllMaterial, signedIn, (query, call) =>
  pageOf(partsByNameAndNo(query), query, withStock(call, query.storeNewHouseId)),
)
serve(api.getColorMaterialList, signedIn, ({ materialNo, storeNewHouseId }, call) =>
  materials.all(part => part.variantOf === materialNo).map(withStock(call, storeNewHouseId)),
)
serve(api.getBorrowMaterialList, signedIn, (query, call) =>
  pageOf(
    'searchKey' in query
      ? borrowedAmong(partsByKeyword(query), { ids: query.borrowIds, isOwn: query.onlyInBorrow }, call)
      : borrowedAmong(partsByNameAndNo(query), { ids: query.borrowOrderIds }, call),
    query,
  ),
)
serve(api.getBorrowOrderMaterialList, signedIn, (query, call) =>
  pageOf(partsByKeyword(query), query, withStock(call, query.supplierWarehouseId)),
)
serve(api.getTerminalSellMaterialList, signedIn, (query, call) =>
  pageOf(partsByKeyword(query), query, withStock(call, query.toStorehouseId)),
)
serve(api.getIntentOrderMaterialList, signedIn, (query, call) =>
  query.borrowIds
    ? pageOf(
        borrowedAmong(
          partsByKeyword(query),
          { ids: query.borrowIds, isOwn: Boolean(query.onlyMyBorrow) },
          call,
        ),
        query,
      )
    : pageOf(partsByKeyword(query), query, withStock(call)),
)
