/*
 * Follows the parts of a check from the form to the stock. `usageOf` validates the form and gives
 * the fields to save, `holdsFor` turns them into reservations on submission, and `useUpParts`
 * deducts them after approval. Throughout, a part with `toStorehouseId` comes from that store, and
 * one without it from the borrow orders in `borrowIds`.
 */
import { uniq } from 'es-toolkit'
import { returnTypes } from '@/api/serviceStation/borrowOrder'
import { purposes, type CheckUsage, type ProblemNote } from '@/api/serviceStation/checkOrder'
import { usageChecks } from '@/api/serviceStation/checkRules'
import type { Stored } from '@server/core/database'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import type { Call } from '@server/core/serve'
import { availableFrom, borrowOrders, sharesFrom } from '../borrowOrder'
import type { BorrowOrder } from '../borrowOrder/kinds'
import { settleBorrowed } from '../borrowOrder/settling'
import { availableIn, moveStock, refuseShortage, storehouses, type Hold } from '../stock'
import type { Check } from './kinds'

/**
 * A missing quantity counts as 0, but null is refused, as the default applies to undefined alone.
 */
function needCount(quantity = 0) {
  refuseUnless(Number.isInteger(quantity) && quantity >= 0, '数量应为不小于0的整数')
  return quantity
}

function holdsInStore(storeId: number, materialId: number, quantity: number): Hold[] {
  refuseShortage(materialId, quantity, availableIn(storeId, materialId))
  return [{ storeId, materialId, quantity }]
}

/**
 * One material can yield several holds, as the wanted quantity may be spread over more than one
 * borrow order.
 */
function holdsOnBorrowed(borrowings: Stored<BorrowOrder>[], materialId: number, wanted: number): Hold[] {
  refuseShortage(materialId, wanted, availableFrom(borrowings, materialId), '借件')
  return sharesFrom(borrowings, materialId, wanted).map(share => ({ ...share, materialId }))
}

/** The parts that are reserved for a result. They stay where they are until it has been approved. */
export function holdsFor({ materials, borrowIds }: Check) {
  const borrowings = borrowOrders.all(({ id }) => borrowIds.includes(id))
  // A refused check's old reservation no longer counts, so submitting it again does not compete
  // with itself for the same parts.
  return materials.flatMap(({ materialId, quantityReal = 0, toStorehouseId }) =>
    toStorehouseId
      ? holdsInStore(toStorehouseId, materialId, quantityReal)
      : holdsOnBorrowed(borrowings, materialId, quantityReal),
  )
}

const noUsage: CheckUsage = {
  materialFlag: false,
  personalBorrowFlag: false,
  checkTaskMaterialList: [],
  checkTaskCostList: [],
  borrowIds: [],
}

/** The parts and costs that a check has used, from the form. The parts come from a store or from borrow orders. */
export function usageOf(task: Check, note: ProblemNote, { member, org }: Call) {
  const usage = { ...noUsage, ...note }
  refuseWrong(usageChecks(usage))
  const { materialFlag, personalBorrowFlag, checkTaskMaterialList, checkTaskCostList, toStorehouseId } = usage
  // Duplicates must go, because the counts are compared below: [5, 5] would find one order and be
  // refused as 1 against 2.
  const borrowIds = materialFlag && personalBorrowFlag ? uniq(usage.borrowIds) : []
  const borrowings = borrowOrders.all(one => borrowIds.includes(one.id) && one.memberId === member.id)
  // Fewer orders than ids means that one doesn't exist or belongs to someone else.
  refuseUnless(borrowings.length === borrowIds.length, '只能使用本人的借件单')
  const storeId = materialFlag && !personalBorrowFlag ? Number(toStorehouseId) : undefined
  refuseUnless(!storeId || storehouses.get(storeId)?.orgId === org.id, '请选择仓库')
  // Goes through the check's own parts, so materials that only the form names are ignored and
  // planned ones that it leaves out count as 0. Without `materialFlag` all quantities become 0,
  // whatever the form lists.
  const materials = task.materials.map(({ materialId }) => ({
    materialId,
    quantityReal: materialFlag
      ? needCount(checkTaskMaterialList.find(one => one.materialId === materialId)?.quantityReal)
      : 0,
    toStorehouseId: storeId,
    purpose: storeId ? purposes.stock : purposes.borrowed,
  }))
  // Costs are recorded even when no parts were used. Name and price come from the check, and only
  // the quantity from the form.
  return {
    borrowIds,
    costs: task.costs.map(cost => ({
      ...cost,
      quantity: needCount(checkTaskCostList.find(one => one.id === cost.id)?.quantity),
    })),
    materials,
  }
}

/** Takes the used parts out of their stores and borrow orders, once the result has passed. */
export function useUpParts({ id, taskCode, materials, borrowIds }: Stored<Check>) {
  for (const { materialId, quantityReal: quantity, toStorehouseId } of materials) {
    // Planned parts that were not used stay in the list with 0 and must not cause a stock
    // movement.
    if (!quantity) continue
    if (toStorehouseId) moveStock(toStorehouseId, materialId, -quantity)
    else
      settleBorrowed({
        type: returnTypes.fitted,
        borrowIds,
        materialId,
        quantity,
        bizNo: taskCode,
        sourceId: id,
      })
  }
}
