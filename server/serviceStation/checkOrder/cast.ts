import * as api from '@/api/serviceStation/checkOrder'
import { cast, demoPerson, orgs } from '@server/core/cast'

// Seeds, tests and stories name demo checks by this table, so it loads no records or handlers.

/** The head of quality, who decides on the results of checks. */
export const qualityHead = demoPerson({
  id: 1701,
  name: '严守正',
  jobs: [{ org: orgs.factory, position: '质量主管', roles: ['examiner'] }],
})

const { checkCategories: category, checkStatus: status } = api
const factory = cast.headquarters
const station = cast.serviceAdvisor
const hasStarted = 1

/** The demo checks, each with its category, its status, who examines it or could, and whether he has started. */
export const demoChecks = {
  newAcceptance: [category.preDelivery, status.toAllocate],
  secondAcceptance: [category.preDelivery, status.toAllocate],
  newPatrol: [category.patrol, status.toAllocate],
  secondPatrol: [category.patrol, status.toAllocate],
  newAntirust: [category.antirust, status.toAllocate],
  newOutbound: [category.outbound, status.toDispatch, factory],
  outbound: [category.outbound, status.dispatched, factory],
  shipping: [category.shipping, status.dispatched, factory, hasStarted],
  outboundInApproval: [category.outbound, status.inApproval, factory, hasStarted],
  outboundRejected: [category.shipping, status.rejected, factory, hasStarted],
  outboundDone: [category.outbound, status.done, factory, hasStarted],
  patrol: [category.patrol, status.toDispatch, station],
  antirust: [category.antirust, status.toDispatch, station],
  preDelivery: [category.preDelivery, status.dispatched, station],
  charging: [category.charging, status.dispatched, station, hasStarted],
  patrolInApproval: [category.storePatrol, status.inApproval, station, hasStarted],
  preDeliveryDone: [category.preDelivery, status.done, station, hasStarted],
  calledOff: [category.patrol, status.abnormal, station],
} as const
export type DemoCheck = keyof typeof demoChecks

export const demoCheckId = (name: DemoCheck) => 8001 + Object.keys(demoChecks).indexOf(name)
export const demoCheckCode = (name: DemoCheck) => `JC2600${demoCheckId(name)}`
