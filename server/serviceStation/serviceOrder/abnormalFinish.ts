/*
 * Lets a station ask to give a service order up, and carries out the answer. Submitting moves the
 * order on through `step.giveUp` and starts an approval whose data holds just the order's id. When
 * the approval ends, the order is looked up again by that id: a passed request ends the order's
 * coupon, sales, costs and applications, while a rejected or withdrawn one resumes the order.
 */
import { homeStations, withCode } from '@/api/audience'
import { abnormalReason, orderCodes, submitAbnorm } from '@/api/serviceStation/serviceOrder'
import type { Approval } from '@server/core/approvalFlow'
import { approvalKind, approvals } from '@server/core/approvals'
import type { Stored } from '@server/core/database'
import { addDemoApprovals, pastRequest } from '@server/core/demoApprovals'
import { stationDictionaries } from '@server/core/dictionaries'
import type { Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { reviewerId } from '@server/stations/headquarters'
import { engineersOf } from '@server/stations/stations'
import { releaseCoupon } from '../coupons'
import { giveUpApplications } from '../serviceApply/records'
import { giveUpSales } from '../terminalSales/orders'
import { seenOrders, serviceOrders } from '.'
import { demoOrderId, demoStations } from './cast'
import { giveUpCosts } from './costEntry'
import type { Order } from './kinds'
import { step } from './work'

type OfOrder = { id: number }
export const abnormalFinish = '异常完工'

const orderOf = ({ data }: Approval<OfOrder>) => serviceOrders.get(data.id)!
const resume = (request: Approval<OfOrder>) => void step.resume(orderOf(request))

/** Gives an order up, and ends what was begun for it. Paid sales stay. */
function giveUp(request: Approval<OfOrder>) {
  // The step comes first, and the clean-up below works on the order that it returns.
  const order = step.allowGivingUp(orderOf(request))
  const reason = `服务工单 ${order.orderNo} 异常完工`
  releaseCoupon(order)
  giveUpSales(order, reason)
  // `giveUpCosts` asks `isSold` for each part, so it runs after the sales have been dealt with.
  giveUpCosts(order)
  giveUpApplications(order, reason)
}

/**
 * Rejection and withdrawal end alike: in both cases work on the order goes on.
 */
const requests = approvalKind<OfOrder>(abnormalFinish, {
  passed: giveUp,
  rejected: resume,
  withdrawn: resume,
})

/**
 * This address is also the key by which `abnormalFinishOf` finds an order's requests. If its form
 * changes, requests stored under the earlier address are no longer found.
 */
const pageOf = (id: number) => `/serviceStation/serviceOrder/factoryDetail?id=${id}`
const requestFor = ({ id, orderNo, contactMan }: Stored<Order>, applicant: Stored<Member>) => ({
  title: `服务工单 ${orderNo} 异常完工 ${contactMan}`,
  applicant,
  steps: { 厂家审批: [reviewerId()] },
  data: { id },
  appUrl: pageOf(id),
  applicantUrl: `/serviceStation/serviceOrder/franchiseDetail?id=${id}`,
})

// Gives each demo station one past request, made by its first engineer at the time of the first
// dispatch. The demo order must therefore have at least one dispatch.
addDemoApprovals(() =>
  demoStations.map(orgId => {
    const order = serviceOrders.get(demoOrderId('abnormalInReview', orgId))!
    return pastRequest(abnormalFinish, order.dispatches[0].time, requestFor(order, engineersOf(orgId)[0]))
  }),
)

/** The last request to give an order up. */
export const abnormalFinishOf = ({ id }: Stored<Order>) =>
  approvals.where('appUrl', pageOf(id)).findLast(one => one.kind === abnormalFinish)

/** Whether the caller may give an order up: its crew and the dispatchers may. */
export const mayGiveUp = ({ workerIdList }: Order, call: Call) =>
  workerIdList.includes(call.user.id) || isIn(withCode(orderCodes.dispatch), call)

serve(abnormalReason, homeStations, () => stationDictionaries.get('work_order_abnormal_reason')!)

serve(submitAbnorm, withCode(orderCodes.abnormal), ({ workOrderId, abnormalOption, abnormalDesc }, call) => {
  const order = seenOrders(call).need(workOrderId)
  // The code for abnormal finishing alone isn't enough: the caller must also belong to the order's
  // crew or hold the dispatch code.
  refuseUnless(mayGiveUp(order, call), '只有该工单的维修人员或派工人可以异常完工')
  refuseUnless(
    stationDictionaries.entryOf('work_order_abnormal_reason', abnormalOption),
    '请选择异常完工原因',
  )
  // Comes after all the checks above, so a refused reason or caller leaves the order as it was and
  // starts no request.
  step.giveUp(order, { abnormalOption, abnormalDesc })
  requests.start(requestFor(order, call.member))
})
