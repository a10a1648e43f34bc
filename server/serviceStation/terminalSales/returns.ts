/*
 * Lets staff give back parts of a paid sale and settles what follows from it. A request is stored
 * as a draft or sent straight on into an approval, and the outcome of that approval, not the
 * request, moves stock, money and bonus. Passing changes the return, the sale, its accident link,
 * the payment, the bonus and the buyer's credit in one go, while a refusal or withdrawal opens the
 * return for correction. Changes are looked up among the caller's own returns, reads among those
 * visible to the station, the factory's service and the people of the approval.
 */
import { pick, sumBy, uniqBy } from 'es-toolkit'
import { factoryService, serviceReaders, serviceStaff } from '@/api/audience'
import { busiTypes, paymentStatuses } from '@/api/serviceStation/payment'
import * as api from '@/api/serviceStation/terminalSales'
import { approvalKind } from '@server/core/approvals'
import { collection } from '@server/core/database'
import { requireFile } from '@server/core/files'
import { organisations } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve } from '@server/core/serve'
import { refusalsIn } from '@server/office/todos'
import { moveCredit } from '@server/office/wallet'
import { reviewerId } from '@server/stations/headquarters'
import type { CodeOf } from '@/utils/codes'
import { addBonus } from '../bonus'
import { toYuan } from '../cents'
import { buyerOf, paymentOf, paymentOrders } from '../payment'
import { materials } from '../catalogue'
import { linkAccident } from './accidentLinks'
import { changeSale, deliver, isPaid, ourSales, payableOf, sales, totalOf } from './sales'

const { saved, cancelled, inReview, rejected, done } = api.returnStatus

/**
 * The station is copied from the sale, the member is whoever began the return, and the quantities
 * are pieces that come back, not pieces that were sold.
 */
interface SaleReturn extends Pick<api.ReturnRequest, 'retReasonOption' | 'retReason'> {
  orgId: number
  memberId: number
  saleId: number
  status: CodeOf<typeof api.returnStatus>
  /**
   * Missing until the return is first committed. It outlives a refusal and is overwritten by the
   * next commit, so it names the latest request.
   */
  auditId?: number
  lines: { materialId: number; quantity: number; photos: string[] }[]
}

export const returns = collection<SaleReturn>('saleReturns')
/**
 * The last function names the request behind a return, through which people who decide on it can
 * read it, even from outside the station.
 */
const seen = visible(
  returns,
  '退货单',
  (one, call) => one.orgId === call.org.id || isIn(factoryService, call),
  one => one.auditId,
)
/**
 * Narrower than `seen`: a colleague of the same station can read the return but not change it.
 */
const mine = visible(returns, '退货单', ({ memberId }, { member }) => memberId === member.id)
/**
 * Each entry lists the states it may start from and the one it leads to. A rejected return can't
 * be committed directly. It is saved first, which makes it `saved` again, and then committed.
 */
const step = steps(returns, 'status', {
  save: [[saved, rejected], saved],
  commit: [[saved], inReview],
  cancel: [[saved, rejected], cancelled],
})

// Gives false for a cancelled return and undefined for one that was never committed, so neither
// points to a request.
refusalsIn(returns, ({ status, auditId }) => status !== cancelled && auditId)

/** The return of a sale, unless it is cancelled. */
export const returnOf = (saleId: number) =>
  returns.where('saleId', saleId).find(one => one.status !== cancelled)

/** The refund for returned parts: their share of what was paid. */
function refundOf({ saleId, lines }: SaleReturn) {
  const sale = sales.get(saleId)!
  // Values the returned pieces at the prices in the sale, before any discount. Each returned
  // material must be in the sale, which is checked when the return is saved.
  const worth = sumBy(
    lines,
    line => line.quantity * sale.lines.find(one => one.materialId === line.materialId)!.cents,
  )
  // For 2 pieces at 4500 cents the total is 9000. If 8100 is payable and one piece returns, the
  // refund is 8100 × 4500 / 9000 = 4050. Rounding comes last, so the result is whole cents.
  return Math.round((payableOf(sale) * worth) / totalOf(sale))
}

/**
 * Serves for a refusal and for a withdrawal, so that in both cases the member can correct the
 * return and send it again, or cancel it.
 */
const reject = ({ data }: { data: { id: number } }) => void returns.update(data.id, { status: rejected })
/**
 * The request carries just the return's id, so the outcome is applied to the record as it then
 * stands.
 */
const reviews = approvalKind<{ id: number }>('终端销售退货审批', {
  rejected: reject,
  withdrawn: reject,
  passed({ data }) {
    const order = returns.update(data.id, { status: done })
    const sale = sales.get(order.saleId)!
    // A negative delivery brings the pieces back to where the sale took them from, be it the store
    // or a borrow order.
    for (const { materialId, quantity } of order.lines) deliver(sale, materialId, -quantity)
    const returned = Object.fromEntries(order.lines.map(line => [line.materialId, line.quantity]))
    // Overwrites `returned` instead of adding to it. That holds because a sale with a finished
    // return can't get another. Materials that didn't come back get undefined.
    const lines = sale.lines.map(line => ({ ...line, returned: returned[line.materialId] }))
    linkAccident(changeSale(sale.id, { lines }))

    const payment = paymentOf(busiTypes.sale, sale.id)!
    const refundedCents = refundOf(order)
    // A partial refund leaves the payment `paid` and shows in `refundedCents` alone. It becomes
    // `refunded` when the whole sum goes back.
    paymentOrders.update(payment.id, {
      refundedCents,
      status: paymentStatuses[refundedCents === payment.cents ? 'refunded' : 'paid'],
    })
    // Skipped when nothing is refunded, so no bonus entry of zero arises. Otherwise the negative
    // amount takes back the share of the bonus.
    if (refundedCents)
      addBonus({ orgId: sale.orgId, orderNo: sale.orderNo, busiTypeName: '销售退货', cents: -refundedCents })
    // No more returns to the credit than was drawn from it: with 3000 cents drawn and 4500
    // refunded, 3000 go back. A payment without credit gives 0, and no movement is booked.
    const credit = Math.min(refundedCents, payment.creditCents ?? 0)
    const seller = organisations.get(sale.orgId)!.name
    if (credit) moveCredit(buyerOf(payment)!, toYuan(credit), `退货退款 ${sale.orderNo}`, seller)
  },
})

serve(
  api.saveReturnBusiOrder,
  serviceStaff,
  ({ busiPurchaseOrderId, busiReturnId, materialList, operateType, ...reason }, call) => {
    // Without an id, the member's draft for this sale is continued, such as one whose answer was lost.
    const isDraft = (one: SaleReturn) => one.saleId === busiPurchaseOrderId && one.status === saved
    // An id must belong to one of the caller's returns, or the call is refused. The search without
    // an id may find nothing, and then a new return begins.
    const before = busiReturnId ? mine(call).need(busiReturnId) : mine(call).all(isDraft)[0]
    // The sale of an existing return wins over the one that the request names, so a return can't
    // be moved to another sale.
    const sale = ourSales(call).need(before?.saleId ?? busiPurchaseOrderId)
    refuseUnless(isPaid(sale), '只有已支付的订单可以退货')
    // A new return is refused while an uncancelled one exists, whatever its state. Continuing
    // one's own is allowed here and checked for its state further down.
    refuseUnless(before || !returnOf(sale.id), '该订单已有退货单')
    refuseUnless(
      reason.retReasonOption && reason.retReason.trim() && reason.retReason.length <= api.longestReason,
      `请填写${api.longestReason}字以内的退货原因`,
    )
    refuseUnless(materialList.length, '请选择退货配件')
    // Of several lines for one material the first counts and the others are dropped, so their
    // quantities are not added up.
    const lines = uniqBy(materialList, line => line.materialId).map(
      ({ materialId, quantity, returnItemPhotos }) => {
        // A material that isn't part of the sale counts as 0 sold, so the check below refuses any
        // quantity of it.
        const sold = sale.lines.find(line => line.materialId === materialId)?.quantity ?? 0
        const photos = returnItemPhotos.attachUrlList
        refuseUnless(
          Number.isInteger(quantity) && quantity > 0 && quantity <= sold,
          '退货数量不能大于销售数量',
        )
        refuseUnless(photos.length, '请为每个配件上传凭证')
        photos.forEach(requireFile)
        return { materialId, quantity, photos }
      },
    )

    // `step.save` accepts a saved or rejected return, so one that is in approval or done is
    // refused here. Station, member and sale are set at the first save and stay as they are.
    const order = before
      ? step.save(before, { ...reason, lines })
      : returns.insert({
          ...reason,
          lines,
          orgId: sale.orgId,
          memberId: call.member.id,
          saleId: sale.id,
          status: saved,
        })
    // A draft ends here. Below, the commit must come before the approval starts, and the id of the
    // request can be noted only once that exists.
    if (operateType === 'SAVE') return
    const { id } = step.commit(order)
    const approval = reviews.start({
      title: `终端销售退货 ${sale.orderNo} ${sale.customer.customerName}`,
      applicant: call.member,
      steps: { 厂家审批: [reviewerId()] },
      data: { id },
      appUrl: `/serviceStation/terminalSales/returnOrder/create?busiReturnId=${id}`,
    })
    returns.update(id, { auditId: approval.id })
  },
)

serve(
  api.cancelTerminalReturnOrder,
  serviceStaff,
  ({ orderId }, call) => void step.cancel(mine(call).need(orderId)),
)

serve(api.terminalReturnOrderDetail, serviceReaders, ({ orderId }, call) => {
  const order = seen.readableBy(call).need(orderId)
  // The discount isn't kept in the return, so it is read from the sale.
  const { discount } = sales.get(order.saleId)!
  return {
    ...pick(order, ['status', 'auditId', 'retReasonOption', 'retReason']),
    busiPurchaseOrderId: order.saleId,
    busiReturnId: order.id,
    creator: order.memberId,
    busiOrderDiscountDto: { discount },
  }
})

serve(api.terminalReturnSellParts, serviceReaders, ({ orderId }, call) => ({
  list: seen
    .readableBy(call)
    .need(orderId)
    .lines.map(({ materialId, quantity, photos }) => {
      // Number and name come from the catalogue at the time of reading, since a return stores just
      // the material's id.
      const { materialNo, materialName } = materials.get(materialId)!
      const busiAttachDTO = { attachCode: materialNo, attachName: materialName, attachUrlList: photos }
      return { materialId, materialNo, materialName, toReturnQuantity: quantity, busiAttachDTO }
    }),
}))
