import { getCostOrderDetail } from '@/api/serviceStation/cost'
import { busiTypes, getPayInfo, payWays } from '@/api/serviceStation/payment'
import { useRecord, type LoadedRecord } from '@/kit/page/useRecord'
import { onPullDownRefresh, onShow } from '@/runtime/lifecycle'

/**
 * The costs beside an order's detail, and where a transfer for them goes. All are loaded again together, also whenever the
 * page shows.
 */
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
