import { customerStatuses } from '@/api/customerBook'
import type { ApprovalRequest, Outcome } from '@server/core/approvalFlow'
import type { Actor } from '@server/core/cast'
import { inDays } from '@server/core/clock'
import { pastRequest } from '@server/core/demoApprovals'
import { members } from '@server/core/people'
import { salesMarket } from './salesCustomers'
import { managersOf } from './salesOrganisation'

// Helpers for the demo data of plans, lost orders and daily work.

export const demoCustomersOf = ({ memberId }: Pick<Actor, 'memberId'>) =>
  salesMarket.customers.demo(
    one => one.accountId === memberId && one.customerStatus === customerStatuses.owned,
  )

export const demoDay = (daysAgo: number) => inDays(-daysAgo)

/** A past request, which the applicant's manager has decided unless it still waits. */
export function demoRequest<Data>(
  {
    id,
    kind,
    by,
    time,
    ...request
  }: Pick<ApprovalRequest<Data>, 'title' | 'data' | 'appUrl' | 'applicantUrl'> & {
    id: number
    kind: string
    by: Actor
    time: string
  },
  outcome?: Outcome,
  [managerId] = managersOf(by.memberId),
) {
  const asked = { ...request, applicant: members.get(by.memberId)!, steps: { 经理审批: [managerId] } }
  return { ...pastRequest(kind, time, asked, outcome), id }
}
