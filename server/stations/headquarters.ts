import { members } from '@server/core/people'

/** The member of headquarters who looks after the stations, and decides their requests. */
export const reviewer = () => members.find(one => one.roles.includes('factoryService'))!
export const reviewerId = () => reviewer().id
