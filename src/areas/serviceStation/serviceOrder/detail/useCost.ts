import { getCostOrderDetail } from '@/api/serviceStation/cost'
import { busiTypes, getPayInfo, payWays } from '@/api/serviceStation/payment'
import { useRecord, type LoadedRecord } from '@/kit/page/useRecord'
import { onPullDownRefresh, onShow } from '@/runtime/lifecycle'

/** An order's costs, and the account for a transfer. Both load again together with the order's detail. */
export function useCost(id: number, detail: LoadedRecord) {
  const cost = useRecord(() => getCostOrderDetail({ id }), { failed: false })
  const isTransferred = () => cost.data?.payWay === payWays.transfer
  const payInfo = useRecord(
    () => (isTransferred() ? getPayInfo({ busiId: id, busiType: busiTypes.costs }) : undefined),
    { failed: false, watch: isTransferred },
  )
  const refresh = () => Promise.all([detail, cost, payInfo].map(one => one.refresh()))
  onShow(refresh)
  onPullDownRefresh(refresh)
  return { cost, payInfo, refresh }
}
