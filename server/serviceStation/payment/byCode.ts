import { createHash } from 'node:crypto'
import { isEqual, omit } from 'es-toolkit'
import { toDataURL } from 'qrcode'
import { serviceStaff } from '@/api/audience'
import { getScanOrder, gotoCostPay, type ScanPayForm } from '@/api/serviceStation/payment'
import { fixed } from '@/utils/money'
import type { Stored } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { toYuan } from '../cents'
import { owed, refuseUnlessOpen, seenPayments, type PaymentOrder } from '.'

/** The picture of the code that a payer scans to open the payment's page. */
export const payersCode = ({ tradeNo }: PaymentOrder, call: Call) =>
  toDataURL(call.address(`share/web/pay/${tradeNo}`), { width: 440, margin: 1 })

/** What the app sends back to get the code, so that a change of the sum in between is noticed. */
export function scanFormOf(payment: Stored<PaymentOrder>): ScanPayForm {
  refuseUnlessOpen(payment)
  refuseUnless(owed(payment), '该支付单的解款正在审批中')
  const { orderNo, tradeNo, linkBusiNo, cents, orgId } = payment
  return {
    busiSn: orderNo,
    tradeNo,
    bizNo: linkBusiNo,
    bizAmount: fixed(toYuan(cents)),
    payAmount: fixed(toYuan(owed(payment))),
    sign: createHash('sha256')
      .update(`${tradeNo} ${owed(payment)}`)
      .digest('hex'),
    merchantPubId: `M${orgId}`,
  }
}

serve(gotoCostPay, serviceStaff, ({ orderId }, call) => ({
  data: scanFormOf(seenPayments(call).need(orderId)),
}))

serve(getScanOrder, serviceStaff, async (form, call) => {
  const payment = seenPayments(call).need(one => one.tradeNo === form.tradeNo)
  refuseUnless(isEqual(omit(form, ['payChannel']), scanFormOf(payment)), '支付信息已变化，请重新发起支付')
  return { imgBase64: await payersCode(payment, call) }
})
