import * as api from '@/api/serviceStation/checkOrder'
import { cast, demoPerson, orgs } from '@server/core/cast'

// Seeds, tests and stories name demo checks by this table, so it loads nothing of the back-end.

/** The head of quality, who decides on the results of checks. */
export const qualityHead = demoPerson({
  id: 1701,
  name: '严守正',
  jobs: [{ org: orgs.factory, position: '质量主管', roles: ['examiner'] }],
})

const { checkCategories: category, checkStatus: status } = api
const factory = cast.headquarters
const station = cast.serviceAdvisor

/** The demo checks, each with its category, its status, its examiner or possible one, and whether he has started. */
export const demoChecks = {
  newAcceptance: [category.preDelivery, status.toAllocate],
  secondAcceptance: [category.preDelivery, status.toAllocate],
  newPatrol: [category.patrol, status.toAllocate],
  secondPatrol: [category.patrol, status.toAllocate],
  newAntirust: [category.antirust, status.toAllocate],
  newOutbound: [category.outbound, status.toDispatch, factory],
  outbound: [category.outbound, status.dispatched, factory],
  shipping: [category.shipping, status.dispatched, factory, 1],
  outboundInApproval: [category.outbound, status.inApproval, factory, 1],
  outboundRejected: [category.shipping, status.rejected, factory, 1],
  outboundDone: [category.outbound, status.done, factory, 1],
  patrol: [category.patrol, status.toDispatch, station],
  antirust: [category.antirust, status.toDispatch, station],
  preDelivery: [category.preDelivery, status.dispatched, station],
  charging: [category.charging, status.dispatched, station, 1],
  patrolInApproval: [category.storePatrol, status.inApproval, station, 1],
  preDeliveryDone: [category.preDelivery, status.done, station, 1],
  calledOff: [category.patrol, status.abnormal, station],
} as const
export type DemoCheck = keyof typeof demoChecks

export const demoCheckId = (name: DemoCheck) => 8001 + Object.keys(demoChecks).indexOf(name)
export const demoCheckCode = (name: DemoCheck) => `JC2600${demoCheckId(name)}`
