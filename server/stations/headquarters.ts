import { members } from '@server/core/people'

/** Whoever looks after the stations at headquarters, and decides what they ask for. */
export const reviewer = () => members.find(one => one.roles.includes('factoryService'))!
export const reviewerId = () => reviewer().id
