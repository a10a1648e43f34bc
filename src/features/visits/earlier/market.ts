import { stepPoints } from '@/api/visits'
import type { VisitMarket } from '@/features/visits/market'
import type { Positioning } from '@/features/visits/positioning'
import { phoneClock } from '@/features/visits/visitRecord'
import { getGcj02Location } from '@/services/location'
import { getCommonTime } from '@/utils/getCommonTime'

/** In China, the points of earlier visits are in GCJ-02. */
export const earlierPosition: Positioning = { limit: 8000, lateCounts: true, source: getGcj02Location }

/** Returns a market for its earlier visits: on the phone's clock, and without later questions. */
export const earlier = (market: VisitMarket): VisitMarket => ({
  ...market,
  clock: phoneClock,
  afterLoad: undefined,
  saveFields: undefined,
  asksForTrips: false,
  endsWith: 'newVisitFinish',
})

export const inVersionOne = (market: VisitMarket): VisitMarket => ({
  ...earlier(market),
  isVersionOne: true,
  // Its switch can't show an unanswered question.
  defaults: () => ({ ...market.defaults(), nextVisit: 0 }),
  afterLoad(visit) {
    const next = stepPoints[visit.status]
    if (next) visit[next].actTime = getCommonTime()
    if (visit.isLight === 1) visit.isWeight = 0
  },
  listsAfterEnd: undefined,
})
