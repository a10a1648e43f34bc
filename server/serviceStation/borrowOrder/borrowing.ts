/*
 * Lets members write, submit, withdraw and discard borrow orders, and lets readers list and open
 * them. Reading goes through `seenBorrowings`, which decides what a caller may see. Changes to an
 * existing order go through `creator`, which checks the member and the status and writes the log.
 * Submitting hands the order to `askToBorrow`, and it counts as lent after the last approval.
 */
import { sumBy } from 'es-toolkit'
import { homeStations, serviceReaders, signedIn } from '@/api/audience'
import * as api from '@/api/serviceStation/borrowOrder'
import { nowText } from '@server/core/clock'
import { finds, latestFirst, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { nameOf } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { askToBorrow, borrowOrders, refuseShortages, holdingsOf, returnsOf } from '.'
import { countedParts, materials } from '../catalogue'
import { toYuan } from '../cents'
import { priceIn, supplierStores } from '../stock'
import { creatorSteps } from './creatorSteps'
import {
  isBetween,
  materialOf,
  seenBorrowings,
  seenReturns,
  shownBorrowing,
  shownLine,
  shownReturn,
  valueIn,
} from './views'

const creator = creatorSteps(borrowOrders, seenBorrowings, 'BORROW_ORDER')

/**
 * An order must meet all conditions, and an empty status list or a false `onlyMine` leaves its
 * condition out. The keyword may match the order number, the borrower's name or the name of any
 * part in the order.
 */
function list({ searchKeyword, statusList, onlyMine, ...query }: api.BorrowListQuery, call: Call) {
  const found = seenBorrowings(call).all(
    order =>
      (!onlyMine || order.memberId === call.member.id) &&
      (!statusList.length || statusList.includes(order.status)) &&
      isBetween(order.createTime, query.createTimeStart, query.createTimeEnd) &&
      finds(
        searchKeyword,
        order.orderNo,
        nameOf(order.memberId),
        ...order.lines.map(line => materials.get(line.materialId)!.materialName),
      ),
  )
  return pageOf(found.sort(latestFirst), query, shownBorrowing)
}
serve(api.borrowOrderListAll, serviceReaders, list)
serve(api.borrowOrderList, serviceReaders, (query, call) =>
  list({ ...query, onlyMine: query.onlyQueryMyOrder }, call),
)

serve(api.borrowOrderDetail, serviceReaders, ({ id }, call) => {
  const order = seenBorrowings(call).need(id)
  // Only returns with a settle time are write-offs; drafts and returns in approval are left out.
  // The amount uses the price stored in the order's line.
  const writeOffList = holdingsOf([order]).flatMap(holding =>
    returnsOf(holding)
      .filter(one => one.settleTime)
      .map(({ settleTime, quantity, remark }) => ({
        ...materialOf(holding.line),
        writeOffTime: settleTime!,
        writeOffQuantity: quantity,
        writeOffAmount: valueIn(quantity, holding.line),
        remark,
      })),
  )
  return { ...shownBorrowing(order), writeOffList }
})

serve(api.borrowOrderMaterialList, serviceReaders, ({ borrowId, returnId, ...page }, call) => {
  const order = seenBorrowings(call).need(borrowId)
  // `returnId` names the return being edited, so that its own quantities do not lower what it may
  // still take. The total covers the whole order, and not just the page.
  const lines = pageOf(order.lines, page, line => shownLine({ order, line }, returnId))
  return { ...lines, totalValue: toYuan(sumBy(order.lines, line => line.quantity * line.cents)) }
})

serve(api.borrowOrderReturnedList, serviceReaders, ({ borrowId, ...page }, call) =>
  pageOf(
    seenReturns(call)
      .all(one => one.borrowId === borrowId)
      .sort(latestFirst),
    page,
    one => shownReturn(one, call),
  ),
)

serve(api.getSupplierWarehouses, homeStations, () => supplierStores().map(({ id, name }) => ({ id, name })))

serve(api.saveOrEditBorrowOrder, homeStations, (form, call) => {
  refuseWrong(api.borrowChecks(form))
  const { id, supplierWarehouseId, materialItems, ...texts } = form
  const store = supplierStores().find(one => one.id === supplierWarehouseId)
  refuseUnless(store, '请选择供应商仓库')
  // The price is read from the chosen store, whatever the form says: a form with 0.01 for a part
  // that costs 45 there is saved with 45. The order keeps this price in `cents`.
  const lines = countedParts(materialItems).map(line => ({
    ...line,
    cents: priceIn(store.id, line.materialId),
  }))
  const content = { ...texts, storeId: store.id, lines }
  // An edit replaces the content but keeps number, station, creator and status. `begin` comes
  // first, because it refuses other members and orders that can no longer be edited.
  if (id) return borrowOrders.update(creator.begin('修改单据', id, call).id, content).id
  const head = { orderNo: orderNumber('JJ'), orgId: call.org.id, memberId: call.member.id }
  return creator.create({ ...head, ...content, status: api.orderStatus.draft, createTime: nowText() }, call)
})

/**
 * Drafts may be empty, so the parts are checked here. The approval id from `askToBorrow` is stored
 * with the order, and withdrawing needs it later.
 */
const submit = creator.submit(order => {
  refuseUnless(order.lines.length, '请添加借件配件')
  return askToBorrow(order)
})
// Two operations share one handler here, and two share `creator.withdraw` below, so a change to
// either handler affects both.
serve(api.submitBorrowOrderApproval, homeStations, submit)
serve(api.borrowAuditSubmit, homeStations, submit)
serve(api.withdrawBorrowOrder, homeStations, creator.withdraw)
serve(api.borrowAuditWithdraw, homeStations, creator.withdraw)
serve(api.borrowCancel, homeStations, creator.discard)
// Narrower than the default of `begin`: a withdrawn order can be edited or discarded, but not
// deleted.
serve(api.deleteBorrowOrder, homeStations, ({ id }, call) =>
  borrowOrders.remove(creator.begin('删除单据', id, call, [api.orderStatus.draft]).id),
)

serve(api.borrowBeforePassCheck, serviceReaders, ({ borrowOrderId }, call) => {
  const order = seenBorrowings(call).need(borrowOrderId)
  // Once the order is lent, its parts have left the stock.
  if (order.status === api.orderStatus.inApproval) refuseShortages(order)
})

/** 1 for third parties' stations, which try out the new `borrowAudit…` operations to submit and withdraw. */
serve(api.grayInGray, signedIn, ({ scene }, { org }) =>
  Number(scene === 'borrow_renewal' && org.orgExtType === 'SOCIAL'),
)
