import { cast, demoPerson, orgs } from '@server/core/cast'

// Seeds, tests and stories name demo checks by this, so it loads nothing of the back-end.

/** Decides on the results of checks. */
export const qualityHead = demoPerson({
  id: 1701,
  name: '严守正',
  jobs: [{ org: orgs.factory, position: '质量主管', roles: ['examiner'] }],
})

const [factory, station] = [cast.headquarters, cast.serviceAdvisor]

/** The category, the status, who examines or could, and whether they have started. */
export const demoChecks = {
  newAcceptance: [2, 10],
  secondAcceptance: [2, 10],
  newPatrol: [4, 10],
  secondPatrol: [4, 10],
  newAntirust: [5, 10],
  newOutbound: [1, 0, factory],
  outbound: [1, 2, factory],
  shipping: [3, 2, factory, 1],
  outboundInApproval: [1, 4, factory, 1],
  outboundRejected: [3, 11, factory, 1],
  outboundDone: [1, 3, factory, 1],
  patrol: [4, 0, station],
  antirust: [5, 0, station],
  preDelivery: [2, 2, station],
  charging: [8, 2, station, 1],
  patrolInApproval: [6, 4, station, 1],
  preDeliveryDone: [2, 3, station, 1],
  calledOff: [4, 8, station],
} as const
export type DemoCheck = keyof typeof demoChecks

export const demoCheckId = (name: DemoCheck) => 8001 + Object.keys(demoChecks).indexOf(name)
export const demoCheckCode = (name: DemoCheck) => `JC2600${demoCheckId(name)}`
