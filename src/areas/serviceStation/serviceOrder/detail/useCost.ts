import { getCostOrderDetail } from '@/api/serviceStation/cost'
import { useRecord, type LoadedRecord } from '@/kit/page/useRecord'
import { onPullDownRefresh, onShow } from '@/runtime/lifecycle'

/** The costs beside an order's detail. Both are loaded again together, also whenever the page shows. */
export function useCost(id: number, detail: LoadedRecord) {
  const cost = useRecord(() => getCostOrderDetail({ id }), { failed: false })
  const refresh = () => Promise.all([detail.refresh(), cost.refresh()])
  onShow(refresh)
  onPullDownRefresh(refresh)
  return { cost, refresh }
}
