/*
 * Serves the return orders with which borrowers account for lent parts, from the lists and the
 * form to submitting, withdrawing and discarding. What a caller may see comes from `seenReturns`
 * and `seenBorrowings`, and the quantities come from `figuresOf`, by way of `shownLine` or
 * `availableFrom`. Saving stores a draft without moving stock. Submitting asks for the approval,
 * and only when that passes does `settle` book the parts back.
 */
import { homeStations, serviceReaders } from '@/api/audience'
import * as api from '@/api/serviceStation/borrowOrder'
import { nowText } from '@server/core/clock'
import { requireFile } from '@server/core/files'
import { finds, latestFirst, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { askToReturn, availableFrom, borrowOrders, holdingsOf, returnOrders, type Holding } from '.'
import { countedParts, materials } from '../catalogue'
import { creatorSteps } from './creatorSteps'
import { holdingFor, isBetween, seenBorrowings, seenReturns, shownLine, shownReturn, valueIn } from './views'

const creator = creatorSteps(returnOrders, seenReturns, 'RETURN_ORDER')
const partName = (materialId: number) => materials.get(materialId)!.materialName

serve(
  api.returnOrderList,
  serviceReaders,
  ({ borrowNo, searchKeyword, statusList, type, onlyMine, ...query }, call) => {
    const found = seenReturns(call).all(order => {
      // The number of the borrow order isn't stored in the return order, but both search fields
      // look for it.
      const borrowing = borrowOrders.get(order.borrowId)!
      return (
        (!onlyMine || order.memberId === call.member.id) &&
        (!statusList.length || statusList.includes(order.status)) &&
        (!type || Number(type) === order.type) &&
        isBetween(order.createTime, query.startTime, query.endTime) &&
        finds(borrowNo, borrowing.orderNo) &&
        finds(
          searchKeyword,
          order.orderNo,
          borrowing.orderNo,
          ...order.lines.map(line => partName(line.materialId)),
        )
      )
    })
    // Sorting comes before paging, or each page would be sorted only within itself. The list can
    // hold colleagues' orders, hence `isCreator`.
    return pageOf(found.sort(latestFirst), query, order => ({
      ...shownReturn(order, call),
      isCreator: order.memberId === call.member.id,
    }))
  },
)

serve(api.returnOrderDetail, serviceReaders, ({ id }, call) => shownReturn(seenReturns(call).need(id), call))

/**
 * Replaces `toBeReturnQuantity` from `shownLine`, which is all that remains, by what can still be
 * entered. With 5 lent, 1 returned and 2 in another open return order, 4 remain but only 2 can be
 * entered. The spread must come first for this.
 */
function returnLine(holding: Holding, returnId?: number, quantity = 0): api.ReturnLine {
  const line = shownLine(holding, returnId)
  return {
    ...line,
    toBeReturnQuantity: line.availableQuantity,
    currentReturnQuantity: quantity,
    currentReturnAmount: valueIn(quantity, holding.line),
    busiAttachDTOList: [],
  }
}

// Passing `returnId` keeps an open order from counting against itself: with 5 lent and 2 in this
// order, the form offers 5 and not 3.
serve(api.getReturnOrderMaterials, serviceReaders, ({ returnId, ...page }, call) => {
  const order = seenReturns(call).need(returnId)
  return pageOf(order.lines, page, ({ materialId, quantity, attachments }) => ({
    ...returnLine(holdingFor(order, materialId), returnId, quantity),
    busiAttachDTOList: attachments,
  }))
})

// Empty for an order that hasn't been lent yet, since `holdingsOf` skips orders without a delivery
// time.
serve(api.getBorrowOrderMaterialsForReturn, serviceReaders, ({ borrowId }, call) =>
  holdingsOf([seenBorrowings(call).need(borrowId)])
    .map(holding => returnLine(holding))
    .filter(line => line.toBeReturnQuantity > 0),
)

const keptFiles = (attachments: api.Attachment[]) =>
  attachments.map(one => ({
    ...one,
    attachUrlList: one.attachUrlList.map(requireFile),
  }))

serve(api.saveOrEditReturnOrder, homeStations, ({ id, borrowId, remark, materialItems, ...form }, call) => {
  const before = id ? creator.begin('修改单据', id, call) : undefined
  const borrowing = seenBorrowings(call).need(borrowId)
  const type = Number(form.type)
  const attachments = type === api.returnTypes.lost ? keptFiles(form.busiAttachDTOList) : []
  // Seeing a loan isn't enough, since `seenBorrowings` also shows the orders of colleagues.
  refuseUnless(borrowing.memberId === call.member.id, '只能核销本人的借件单')
  refuseUnless(borrowing.status === api.orderStatus.lent, '该借件单当前不能核销')
  refuseWrong(api.returnChecks({ ...form, materialItems }))

  // A draft may still lack quantities.
  const lines = countedParts(materialItems, 0).map(({ materialId, quantity }, index) => {
    // Leaves out the order being edited. If 5 are lent and this draft has 3 of them, up to 5 may
    // be entered, not 2.
    const most = availableFrom([borrowing], materialId, { returnId: before?.id })
    // The limit below wouldn't catch a foreign part with quantity 0, because 0 of it are available
    // and 0 is allowed in a draft.
    refuseUnless(
      borrowing.lines.some(line => line.materialId === materialId),
      `${partName(materialId)}不在该借件单中`,
    )
    refuseUnless(quantity <= most, `${partName(materialId)}核销数量不能超过待核销数量`)
    // The index fits because `countedParts` returns one line for each item, in the same order.
    return { materialId, quantity, attachments: keptFiles(materialItems[index].busiAttachDTOList) }
  })
  const content = { borrowId, type, remark, attachments, lines }
  // An edited order keeps its number, owner, creation time and status. Returning here also avoids
  // drawing a new order number.
  if (before) return returnOrders.update(before.id, content).id
  const head = { orderNo: orderNumber('HX'), orgId: call.org.id, memberId: call.member.id }
  return creator.create({ ...head, ...content, status: api.orderStatus.draft, createTime: nowText() }, call)
})

serve(
  api.submitReturnOrder,
  homeStations,
  creator.submit(order => {
    // Makes up for the 0 that saving accepts. It has to run before `askToReturn`, so that no
    // approval starts for an order with open quantities.
    for (const { materialId, quantity } of order.lines)
      refuseUnless(quantity, `请填写${partName(materialId)}的核销数量`)
    return askToReturn(order)
  }),
)
serve(api.withdrawReturnOrder, homeStations, creator.withdraw)
serve(api.cancelReturnOrder, homeStations, creator.discard)
