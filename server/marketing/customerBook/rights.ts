import { intersection } from 'es-toolkit'
import { customerStatuses, type AssignedCustomers, type RightsKind } from '@/api/customerBook'
import { canDecide, endRequest, hasAsked, waitingApprovals } from '@server/core/approvals'
import type { Stored } from '@server/core/database'
import { members, nameOf, organisations, type Member } from '@server/core/people'
import type { Customer, Market } from './market'
import type { Staff } from './staff'

/** A request for customers, with the person who gets them. */
export interface Assignment extends AssignedCustomers {
  customerIds: number[]
  accountId: number
  applyType: RightsKind
  /** The lead that ends when the request passes. */
  leadId?: number
  /** The owners of the customers at the time of the request. */
  formerIds: number[]
  reason?: string
}

export const kindsOf = ({ title }: Market) => ({
  allocation: `${title}客户分配`,
  rights: `${title}客户权限申请`,
  transfer: `${title}客户转让`,
})

/** The waiting requests that change a customer's owner or category. Only these have `customerIds`. */
const openRequests = ({ title }: Market, customerId: number) =>
  waitingApprovals().filter(
    ({ kind, data }) => kind.startsWith(`${title}客户`) && data.customerIds?.includes(customerId),
  )

export const hasOpenRequest = (market: Market, customerId: number) =>
  openRequests(market, customerId).length > 0

/** The waiting requests about the customer or one of his places. */
const requestsAbout = ({ title }: Market, { id: customerId, mergedIds = [] }: Stored<Customer>) =>
  waitingApprovals().filter(
    ({ kind, data }) =>
      kind.startsWith(`${title}客户`) &&
      intersection(data.customerIds ?? [data.customerId], [customerId, ...mergedIds]).length > 0,
  )

/** Whether such a request goes to the member. Then he may read the customer, whatever region he is in. */
export const isAskedAbout = (market: Market, customer: Stored<Customer>, member: Stored<Member>) =>
  requestsAbout(market, customer).some(({ id }) => hasAsked(id, member))

/** Whether such a request waits for the member's decision now. */
export const decidesAbout = (market: Market, customer: Stored<Customer>, member: Stored<Member>) =>
  requestsAbout(market, customer).some(({ id }) => canDecide(id, member))

export const isInTransfer = (market: Market, customerId: number) =>
  openRequests(market, customerId).some(one => one.kind === kindsOf(market).transfer)

function staffOf({ placeInCompany, unitOf }: Staff, memberId: number) {
  const member = members.get(memberId)
  const { subCompanyName, provinceAreaName } = placeInCompany(unitOf(memberId)?.id)
  return {
    accountName: member?.name ?? '',
    domainAccount: member?.domainAccount ?? '',
    companyName: subCompanyName || organisations.get(member?.orgId)?.name || '',
    deptName: provinceAreaName,
  }
}

export const assignmentOf = (
  staff: Staff,
  customers: Stored<Customer>[],
  accountId: number,
  applyType: RightsKind,
): Assignment => ({
  ...staffOf(staff, accountId),
  customerIds: customers.map(({ id }) => id),
  formerIds: customers.map(one => one.accountId),
  accountId,
  applyType,
  toAssignCustomers: customers.map(({ id, name, accountId }) => ({
    customerId: id,
    name,
    ...staffOf(staff, accountId),
  })),
})

/**
 * Makes a member responsible for a customer. The former owner's open work is handed on to him, and other requests that
 * are pointless now end. `requestId` is the request that has passed.
 */
export function makeResponsible(
  market: Market,
  { id, name, accountId: formerId, customerStatus, assistantIds }: Stored<Customer>,
  accountId: number,
  requestId?: number,
) {
  market.customers.update(id, {
    accountId,
    unitId: market.staff.unitOf(accountId)?.id,
    customerStatus: customerStatuses.owned,
    assistantIds: assistantIds.filter(one => one !== accountId),
  })
  if (formerId === accountId && customerStatus !== customerStatuses.unowned) return
  for (const follow of market.onHandOn) follow(id, formerId, accountId)
  for (const { id: openId, data } of openRequests(market, id))
    if (openId !== requestId && (data.applyType === 'charge' || data.accountId === accountId))
      endRequest(openId, `${name}的责任人已变更为${nameOf(accountId)}，申请自动结束`)
}
