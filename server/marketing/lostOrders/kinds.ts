import type { BeidouLostOrder, LostOrderReport } from '@/api/marketing/lostOrders'
import type { MarketRecord } from '@/api/marketing/marketShare'

export interface LostOrder extends LostOrderReport {
  creatorId: number
  createTime: string
  /** A code of `lostOrderStatuses`. */
  auditStatus: number
  auditFlowId: number[]
  /** Whether a change waits. */
  changeStatus: number
  /** What its author has changed since it has passed. */
  change?: Partial<Omit<LostOrder, 'id'>>
}

/** A rival's trucks that have joined the Beidou network. */
export interface BeidouRecord
  extends
    Pick<
      BeidouLostOrder,
      | 'beidouId'
      | 'company'
      | 'province'
      | 'city'
      | 'enterDate'
      | 'enterprise'
      | 'total'
      | 'status'
      | 'lostId'
    >,
    Pick<MarketRecord, 'vehicleModel' | 'vehicleType' | 'fuelType'> {
  cityCode: string
  /** The salesman who has to explain the purchase. Missing if the buyer is nobody's customer. */
  memberId?: number
}
