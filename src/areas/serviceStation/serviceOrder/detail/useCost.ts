import { getCostOrderDetail } from '@/api/serviceStation/cost'
import { busiTypes, getConfirmPayPageInfo, getPayInfo, payWays } from '@/api/serviceStation/payment'
import { useRecord, type LoadedRecord } from '@/kit/page/useRecord'
import { onPullDownRefresh, onShow } from '@/runtime/lifecycle'

const businessOf = (busiId: number) => ({ busiId, busiType: busiTypes.costs })

/** An order's costs, with their payment once the customer is charged, if that can be read. */
export async function loadCost(id: number) {
  const cost = await getCostOrderDetail({ id })
  const payment = cost.id ? await getConfirmPayPageInfo(businessOf(id)).catch(() => undefined) : undefined
  return { ...cost, payment }
}
export type Cost = Awaited<ReturnType<typeof loadCost>>

/** An order's costs, and the account for a transfer. Both load again together with the order's detail. */
export function useCost(id: number, detail: LoadedRecord) {
  const cost = useRecord(() => loadCost(id), { failed: false })
  const isTransferred = () => cost.data?.payment?.payWay === payWays.transfer
  const payInfo = useRecord(() => (isTransferred() ? getPayInfo(businessOf(id)) : undefined), {
    failed: false,
    watch: isTransferred,
  })
  const refresh = () => Promise.all([detail, cost, payInfo].map(one => one.refresh()))
  onShow(refresh)
  onPullDownRefresh(refresh)
  return { cost, payInfo, refresh }
}
