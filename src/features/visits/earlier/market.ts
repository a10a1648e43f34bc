import type { VisitMarket } from '@/features/visits/market'
import type { Positioning } from '@/features/visits/positioning'
import { phoneClock } from '@/features/visits/visitRecord'
import { getGcj02Location } from '@/services/location'

/** In China, the points of earlier visits are in GCJ-02. */
export const earlierPosition: Positioning = { limit: 8000, lateCounts: true, source: getGcj02Location }

/** Returns a market for its earlier visits: with times from the phone's clock, and without newer questions, such as about the trip home. */
export const earlierMarket = (market: VisitMarket): VisitMarket => ({
  ...market,
  clock: phoneClock,
  afterLoad: undefined,
  saveFields: undefined,
  asksForTrips: false,
})

/** Returns a market for its visits of version 1. */
export const versionOneMarket = (market: VisitMarket): VisitMarket => ({
  ...earlierMarket(market),
  isVersionOne: true,
  // The switch for the next visit knows only yes and no.
  defaults: () => ({ ...market.defaults(), nextVisit: 0 }),
  listsAfterEnd: undefined,
})
