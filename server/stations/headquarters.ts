import { successions } from '@server/core/approvers'
import { hasLeft, isWorking, members } from '@server/core/people'

/** Whoever looks after the stations at headquarters now. */
export const reviewer = () => members.find(one => isWorking(one) && one.roles.includes('factoryService'))

/** Who decides a request. Where nobody is left, no such position is found, and the request is refused. */
export const reviewerId = () => reviewer()?.id ?? '厂家服务'

successions.push(id => {
  if (!members.get(id)!.roles.includes('factoryService')) return []
  return [hasLeft(id) ? reviewerId() : 'factoryService'] // who hasn't left is the applicant himself
})
