/*
 * Decides which orders a caller sees, and turns stored orders and their lines into the shapes of
 * the API. Borrow orders and return orders share `headOf`, while `shownLine` adds the figures that
 * `figuresOf` works out anew at each call. Nothing here changes an order. Prices stay in cents
 * until they are shown in yuan.
 */
import { sumBy } from 'es-toolkit'
import { maker } from '@/api/audience'
import type * as api from '@/api/serviceStation/borrowOrder'
import { orderStatus } from '@/api/serviceStation/borrowOrder'
import { canDecide } from '@server/core/approvals'
import type { Stored } from '@server/core/database'
import { members, nameOf, organisations } from '@server/core/people'
import { visible } from '@server/core/records'
import { isIn, type Call } from '@server/core/serve'
import { borrowOrders, deadlineOf, figuresOf, holdingsOf, returnOrders, type Holding } from '.'
import { materials } from '../catalogue'
import { toYuan } from '../cents'
import { availableIn, storehouses } from '../stock'
import type { BorrowLine, BorrowOrder, Order, ReturnOrder } from './kinds'

/**
 * Within an organisation, members see each other's orders, drafts included. The maker sees an
 * order of another organisation once it is no longer a draft, and still sees it after it was
 * withdrawn or rejected.
 */
const sees = (order: Order, call: Call) =>
  order.orgId === call.org.id || (order.status !== orderStatus.draft && isIn(maker, call))
export const seenBorrowings = visible(borrowOrders, '借件单', sees)
export const seenReturns = visible(returnOrders, '核销单', sees)

/** Whether a time lies between two days. Both count, and either may be left out. */
export const isBetween = (time: string, firstDay?: string, lastDay?: string) =>
  (!firstDay || time >= firstDay) && (!lastDay || time.slice(0, 10) <= lastDay)

/** What a quantity of a part is worth at the price of its order, in yuan. */
export const valueIn = (quantity: number, { cents }: BorrowLine) => toYuan(quantity * cents)

/**
 * The price is the one kept in the order's line, not the list price in the catalogue, so a new
 * list price leaves existing loans as they are.
 */
export function materialOf({ materialId, cents }: BorrowLine): api.MaterialLine {
  const { materialNo, materialName, unit, categoryName } = materials.get(materialId)!
  return { materialNo, materialName, unit, categoryName, price: toYuan(cents) }
}

/**
 * A borrow order is passed as both arguments. For a return order, the status, the dates and the
 * people are its own, while the number and the warehouse are those of the loan it settles.
 */
function headOf(order: Stored<Order>, borrowing: BorrowOrder) {
  const { id, status, remark, createTime, auditId, orgId, memberId } = order
  return {
    id,
    status,
    remark,
    createTime,
    auditId,
    borrowNo: borrowing.orderNo,
    supplierWarehouseId: borrowing.storeId,
    supplierWarehouseName: storehouses.get(borrowing.storeId)!.name,
    franchiseeId: orgId,
    franchiseeName: organisations.get(orgId)!.name,
    borrowerName: nameOf(memberId),
  }
}

/**
 * `returnDeadline` stays empty until the order has been delivered, because the loan period counts
 * from then.
 */
export function shownBorrowing(order: Stored<BorrowOrder>): api.BorrowOrder {
  const { contactPhone, province, city, district, address, deliverTime } = order
  return {
    ...headOf(order, order),
    contactPhone,
    province,
    city,
    district,
    address,
    deliverTime,
    borrowerWorkNo: members.get(order.memberId)!.workNo,
    returnDeadline: deadlineOf(order),
  }
}

/** The line of a borrow order that a line of a return order settles. */
export function holdingFor({ borrowId }: ReturnOrder, materialId: number): Holding {
  const order = borrowOrders.get(borrowId)!
  // Relies on a return order naming only parts of its borrow order, which saving checks. Otherwise
  // the line would be undefined and the figures would fail.
  return { order, line: order.lines.find(line => line.materialId === materialId)! }
}

/**
 * `canAudit` depends on who asks, so the result holds for this caller only.
 */
export function shownReturn(order: Stored<ReturnOrder>, call: Call): api.ReturnOrder {
  const { orderNo: returnNo, borrowId, type, bizNo, submitTime } = order
  return {
    ...headOf(order, borrowOrders.get(borrowId)!),
    returnNo,
    borrowId,
    type,
    bizNo,
    submitTime,
    canAudit: canDecide(order.auditId, call.member),
    busiAttachDTOList: order.attachments,
  }
}

/**
 * Pass `returnId` when showing a return order that is being changed, so that its own quantity
 * still counts as available.
 */
export function shownLine(holding: Holding, returnId?: number): api.BorrowMaterialLine {
  const { order, line } = holding
  const { borrowed, remaining, returning, available } = figuresOf(holding, { returnId })
  // Covers all the loans of the borrower, not only this one: with 3 of the part left here and 2 in
  // another order, `borrowerHoldQuantity` is 5.
  const held = holdingsOf(borrowOrders.where('memberId', order.memberId)).filter(
    one => one.line.materialId === line.materialId,
  )
  // Lost parts count as written off too. Of 10 lent with 3 returned and 1 lost, 6 remain and 4 are
  // written off, and if 2 more are in an open return order, 4 are available. Before lending,
  // `borrowQuantity` is already 10 while the delivered quantity is 0.
  return {
    ...materialOf(line),
    borrowQuantity: line.quantity,
    borrowAmount: valueIn(line.quantity, line),
    deliveredQuantity: borrowed,
    deliveredAmount: valueIn(borrowed, line),
    writtenOffQuantity: borrowed - remaining,
    writtenOffAmount: valueIn(borrowed - remaining, line),
    toBeReturnQuantity: remaining,
    toBeReturnAmount: valueIn(remaining, line),
    borrowerHoldQuantity: sumBy(held, one => figuresOf(one).remaining),
    returnedQuantity: borrowed - remaining,
    returningQuantity: returning,
    availableQuantity: available,
    storehouseInventory: availableIn(order.storeId, line.materialId),
  }
}
