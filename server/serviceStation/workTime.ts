import { timeAgo } from '@server/core/clock'

/** For demo data: when people did something lately. Three things a day, shortly before this hour; 0 is the newest. */
export const workTime = (place: number) => timeAgo(24 * Math.floor(place / 3) + 1 + (place % 3), 'hour')
