import dayjs from 'dayjs'
import type { TimelineRow } from '@/api/earlierCustomers'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'
import { readable } from '@server/marketing/customerBook/customers'
import { pastVisitOf } from '@server/marketing/visits/views'
import { dayOf, isCompleted, statusOf, type Visit, type VisitMarket } from '@server/marketing/visits/visits'
import { earlierBooks } from './books'

/** Within how many months each code of "predict_buy_time" means to buy. */
const monthsByCode = { 1: 1, 2: 3, 3: 6, 4: Infinity }

/** Later visits hold a month, where the earliest hold the code itself. */
export function buyTimeCodeOf(time: string, day: string) {
  if (!/^\d{4}-\d\d/.test(time)) return time
  const months = dayjs(time.slice(0, 7)).diff(day.slice(0, 7), 'month')
  return Object.entries(monthsByCode).find(([, limit]) => months <= limit)?.[0] ?? ''
}

function rowOf(market: VisitMarket, visit: Stored<Visit>): TimelineRow {
  const { id, intention, planAddress, beginTime, createTime, visitedRemark } = visit
  const trucks = intention?.demandFlag ? intention.intentionTruckRef.filter(one => one.predictBuyCarName) : []
  return {
    ...(isCompleted(visit) && pastVisitOf(visit)),
    id,
    visitId: id,
    planVisitTime: planAddress?.actTime || beginTime || createTime,
    visitStatus: statusOf(market, visit),
    visitedRemark,
    intentionTruckRefList: trucks.length
      ? trucks.map(({ predictBuyCarName, buyNum }, nth) => ({ id: nth + 1, predictBuyCarName, buyNum }))
      : null,
    predictBuyTime: buyTimeCodeOf(intention?.predictBuyTime ?? '', dayOf(visit)),
  }
}

for (const { market, visits } of earlierBooks)
  serve(market.api.getIntentionVisitResult, market.audience, ({ bizId, ...page }, { member }) => {
    const { id } = readable(market, bizId, member)
    const rows = visits.visits.all(one => one.customerId === id).map(one => rowOf(visits, one))
    return pageOf(
      rows.sort((a, b) => b.planVisitTime.localeCompare(a.planVisitTime)),
      page,
    )
  })
