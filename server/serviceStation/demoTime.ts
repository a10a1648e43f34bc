import { timeAgo } from '@server/core/clock'

/** Times for demo data: three a day, shortly before this hour, and 0 is the latest. */
export const demoTime = (place: number) => timeAgo(24 * Math.floor(place / 3) + 1 + (place % 3), 'hour')
