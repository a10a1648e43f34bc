import { sumBy } from 'es-toolkit'
import { orderStatus, returnTypes } from '@/api/serviceStation/borrowOrder'
import { nowText } from '@server/core/clock'
import { orderNumber } from '@server/core/orderNumbers'
import { refuseShortage } from '../stock'
import { borrowOrders, figuresOf, holdingsOf, updateStatus, returnOrders, returnsOf, settle } from '.'

interface Use {
  /** One of `returnTypes`: sold, fitted, or back from a sale, after which the borrower has the parts again. */
  type: number
  /** The borrow orders that give the parts, each only after the one before it has none left. */
  borrowIds: number[]
  materialId: number
  quantity: number
  bizNo: string
  /** The id of the sale, of the repair's line or of the truck check. Parts that this sale holds count as available. */
  sourceId: number
}

/**
 * Settles borrowed parts for a sale, a repair or a truck check, without an approval. Refuses more parts than the orders
 * still have.
 */
export function settleBorrowed({ borrowIds, materialId, quantity, ...use }: Use) {
  let left = quantity
  for (const holding of holdingsOf(borrowIds.flatMap(id => borrowOrders.get(id) ?? []))) {
    if (holding.line.materialId !== materialId) continue
    const soldHere = returnsOf(holding).filter(
      one => one.sourceId === use.sourceId && [returnTypes.sold, returnTypes.saleReturned].includes(one.type),
    )
    const most =
      use.type === returnTypes.saleReturned
        ? sumBy(soldHere, one => one.quantity)
        : figuresOf(holding, { saleId: use.sourceId }).available
    const taken = Math.min(left, most)
    if (taken <= 0) continue
    left -= taken
    const { id: borrowId, orgId, memberId } = holding.order
    const { id } = returnOrders.insert({
      ...use,
      orderNo: orderNumber('HX'),
      borrowId,
      orgId,
      memberId,
      status: orderStatus.inApproval,
      remark: '',
      createTime: nowText(),
      submitTime: nowText(),
      attachments: [],
      lines: [{ materialId, quantity: taken, attachments: [] }],
    })
    settle(id)
  }
  refuseShortage(materialId, quantity, quantity - left, '借件')
}

/** Undoes `settleBorrowed` for a repair's line. */
export function undoFitting(lineId: number) {
  for (const { id, borrowId } of returnOrders.all(
    one => one.type === returnTypes.fitted && one.sourceId === lineId,
  )) {
    returnOrders.update(id, { status: orderStatus.discarded })
    updateStatus(borrowId)
  }
}
