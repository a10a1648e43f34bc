import type { TimelineRow } from '@/api/earlierCustomers'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'
import { customerToRead } from '@server/marketing/customerBook/customers'
import { buyTimeCodeOf } from '@server/marketing/visits/flat'
import { pastVisitOf } from '@server/marketing/visits/views'
import {
  isCompleted,
  statusOf,
  writtenOf,
  type Visit,
  type VisitMarket,
} from '@server/marketing/visits/visits'
import { earlierBooks } from './books'

function rowOf(market: VisitMarket, visit: Stored<Visit>): TimelineRow {
  const { id, intention, planAddress, beginTime, createTime } = visit
  const trucks = intention?.demandFlag ? intention.intentionTruckRef.filter(one => one.predictBuyCarName) : []
  return {
    ...(isCompleted(visit) && pastVisitOf(visit)),
    id,
    visitId: id,
    planVisitTime: planAddress?.actTime || beginTime || createTime,
    visitStatus: statusOf(market, visit),
    visitedRemark: writtenOf(visit),
    intentionTruckRefList: trucks.length
      ? trucks.map(({ predictBuyCarName, buyNum }, nth) => ({ id: nth + 1, predictBuyCarName, buyNum }))
      : undefined,
    predictBuyTime: buyTimeCodeOf(visit),
  }
}

for (const { market, visits } of earlierBooks)
  serve(market.api.getIntentionVisitResult, market.audience, ({ bizId, ...page }, { member }) => {
    const { id } = customerToRead(market, bizId, member)
    const rows = visits.visits.where('customerId', id).map(one => rowOf(visits, one))
    return pageOf(
      rows.sort((a, b) => b.planVisitTime.localeCompare(a.planVisitTime)),
      page,
    )
  })
