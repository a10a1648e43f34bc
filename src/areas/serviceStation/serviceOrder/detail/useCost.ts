import { unlessRefused } from '@/api/operation'
import { getCostOrderDetail, type CostOrder } from '@/api/serviceStation/cost'
import { busiTypes, getConfirmPayPageInfo, getPayInfo, payWays } from '@/api/serviceStation/payment'
import { useRecord, type LoadedRecord } from '@/kit/page/useRecord'
import { onPullDownRefresh, onShow } from '@/runtime/lifecycle'

const businessOf = (busiId: number) => ({ busiId, busiType: busiTypes.costs })

/** The payment of an order's costs, once the customer is charged. Approvers may not read it. */
export function useCostPayment(id: number, cost: () => CostOrder | undefined) {
  const isCharged = () => Boolean(cost()?.id)
  return useRecord(() => (isCharged() ? unlessRefused(getConfirmPayPageInfo(businessOf(id))) : undefined), {
    failed: false,
    watch: isCharged,
  })
}

/** An order's costs, their payment, and the account for a transfer. All load again together with the order's detail. */
export function useCost(id: number, detail: LoadedRecord) {
  const cost = useRecord(() => getCostOrderDetail({ id }), { failed: false })
  const payment = useCostPayment(id, () => cost.data)
  const isTransferred = () => payment.data?.payWay === payWays.transfer
  const payInfo = useRecord(() => (isTransferred() ? getPayInfo(businessOf(id)) : undefined), {
    failed: false,
    watch: isTransferred,
  })
  const refresh = () => Promise.all([detail, cost, payment, payInfo].map(one => one.refresh()))
  onShow(refresh)
  onPullDownRefresh(refresh)
  return { cost, payment, payInfo, refresh }
}
