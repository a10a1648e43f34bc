import { messageOf } from '@/api/operation'
import {
  busiTypes,
  changePaymentWay,
  getConfirmPayPageInfo,
  getPayInfo,
  gotoCostPay,
  payWays,
  submitPayInfo,
  type Business,
  type BusiType,
  type PayWay,
} from '@/api/serviceStation/payment'
import { gotoPay } from '@/api/serviceStation/terminalSales'
import { useSubmit } from '@/kit/form/useSubmit'
import { useRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { onShow } from '@/runtime/lifecycle'
import { together, type Load } from '@/runtime/loads'
import { usePage } from '@/runtime/usePage'
import { exactNumber } from '@/utils/number'
import { optionStrOf } from './payment'

export const businessOf = (id?: string, busiType?: string | number): Business => ({
  busiId: exactNumber(id),
  busiType: (Number(busiType) || busiTypes.sale) as BusiType,
})

/** A payment order, which shows once the `others` have loaded, too. */
export const usePaymentOrder = (business: Business, ...others: Load[]) =>
  useRecord(() => (business.busiId ? together(getConfirmPayPageInfo(business), ...others) : undefined), {
    failed: '获取终端订单详情时报错',
  })

/** A payment order with its payee and its flows, and what the seller does with it. */
export function usePayment(business: Business) {
  const { open } = usePage()
  const payInfo = useRecord(() => (business.busiId ? getPayInfo(business) : undefined))
  const record = usePaymentOrder(business, payInfo)
  const { submit } = useSubmit(record)
  const reload = () => Promise.all([record.refresh(), payInfo.refresh()])

  onShow(reload)

  const changeWay = (payWay: PayWay) =>
    submit({
      send: () => changePaymentWay({ ...business, payWay }),
      next: isChanged => isChanged && reload(),
    })

  function pay(channel: string | undefined, leave: () => unknown) {
    const { busiId: id, busiType } = business
    const { payWay, paymentOrderId } = record.data!
    const loading = '正在支付中...'
    if (payWay !== payWays.byCode)
      return submit({
        loading,
        send: () => submitPayInfo(business),
        failed: '支付失败',
        done: '支付成功',
        leave,
      })
    return submit({
      loading,
      send: () =>
        busiType === busiTypes.sale ? gotoPay({ orderId: id }) : gotoCostPay({ orderId: paymentOrderId }),
      failed: error =>
        toast(messageOf(error, '调取去支付时出错'), {
          duration: busiType === busiTypes.sale ? undefined : 3000,
        }),
      next: answer =>
        open('/serviceStation/terminalSales/pay', {
          id,
          busiType,
          channel,
          optionStr: optionStrOf(answer),
        }),
    })
  }

  return { record, payInfo, submit, reload, changeWay, pay }
}
