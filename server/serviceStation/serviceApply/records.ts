/*
 * Holds the applications of service stations to the factory, together with everything that may
 * change their status. `step` is the table of allowed moves, `seen` limits access, and `log`
 * records who did what. A submission asks the factory through an approval request, whose outcome
 * comes back by name and takes the matching step. Demo applications get requests in a fitting
 * state, so seeded records obey the same link between status and request.
 */
import { maker } from '@/api/audience'
import type * as api from '@/api/serviceStation/serviceApply'
import { applyKinds, applyStates } from '@/api/serviceStation/serviceApply'
import { isGivenUp } from '@/api/serviceStation/serviceOrder'
import type { Approval } from '@server/core/approvalFlow'
import { approvalKind, approvals, endRequest, seedsWithRequests } from '@server/core/approvals'
import { collection, type Stored } from '@server/core/database'
import { pastRequest } from '@server/core/demoApprovals'
import { operationLog } from '@server/core/operationLog'
import { orderNumber } from '@server/core/orderNumbers'
import type { Member } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { isIn } from '@server/core/serve'
import { refusalsIn } from '@server/office/todos'
import { reviewerId } from '@server/stations/headquarters'
import { engineersOf } from '@server/stations/stations'
import { serviceOrders } from '../serviceOrder'
import { demoOrderId, demoStations, type DemoJob } from '../serviceOrder/cast'
import type { Order } from '../serviceOrder/kinds'

const { cancelled, saved, inReview, rejected, passed } = applyStates
const { outing, outBuy } = applyKinds

/**
 * `items` belongs to applications for purchases and concessions, the mileage and place to outings.
 * `approvalId` is absent until a request exists and is kept after that request has ended.
 */
export interface Application
  extends
    Pick<
      api.ServiceApplication,
      'orderNo' | 'orderType' | 'orderStatus' | 'workOrderId' | 'mileage' | 'creatTime'
    >,
    Pick<api.ApplyForm, 'reason' | 'longitude' | 'latitude' | 'workerDepartAddress' | 'useServiceTruck'> {
  orgId: number
  items?: api.OutBuyItem[]
  approvalId?: number
}

const examples: [DemoJob, kind: number, status: api.ServiceApplication['orderStatus'], reason: string][] = [
  ['abnormal', outing, cancelled, '客户车辆无法行驶，需现场处理'],
  ['unpaid', outing, passed, '车辆在高速服务区抛锚'],
  ['completed', outBuy, inReview, '库存不足，就近外购'],
  ['unpaid', outBuy, saved, '老客户，申请让渡部分工时费'],
  ['rescueRepairs', outing, rejected, '夜间紧急救援'],
  ['rescueDrives', outing, inReview, '高压报警，不宜拖车'],
]
/** The states of the demo requests, by the status of their application. */
const pastStates: Partial<Record<number, Approval['state']>> = {
  [inReview]: 'waiting',
  [rejected]: 'rejected',
  [passed]: 'passed',
}
const boughtBelt = { typeName: '配件费', item: '风扇皮带', warrantyType: 0, materialSource: 1, quantity: 2 }

/**
 * Ids leave room for ten examples per station: the first has 1 to 6, the second 11 to 16. The
 * order of the examples therefore fixes the ids.
 */
export const applications = collection<Application>('serviceApplications', () =>
  demoStations.flatMap((orgId, place) =>
    examples.map(([job, orderType, orderStatus, reason], index) => {
      const order = serviceOrders.get(demoOrderId(job, orgId))!
      const { longitude, latitude, address } = order.marks.depart ?? {}
      const application: Stored<Application> = {
        id: place * 10 + index + 1,
        orderNo: orderNumber('SQ', order.submitTime),
        orderType,
        workOrderId: order.id,
        orgId,
        orderStatus,
        reason,
        creatTime: order.dispatches[0].time,
        ...(orderType === outing
          ? { mileage: order.actualMileage, longitude, latitude, workerDepartAddress: address }
          : {
              items: [
                { ...boughtBelt, originPrice: 68, outBuyPrice: 75.5, originalAmount: 136, applyAmount: 151 },
              ],
            }),
      }
      // Drafts and cancelled examples have no entry among the past states and so get no request.
      const state = pastStates[orderStatus]
      if (!state) return application
      const request = requestAbout(application, engineersOf(orgId)[0])
      // The past request is dated by the application's creation and inserted as it stands, not
      // started, because it may already be decided. The constants used here are set up further
      // down, so the seed must not run while the module is loading.
      const past = pastRequest(requestKind, application.creatTime, request, state)
      return { ...application, approvalId: approvals.insert(past).id }
    }),
  ),
)
seedsWithRequests.push(applications)

/**
 * Access rests on this condition: a station reaches the applications of its own organisation, the
 * maker reaches all.
 */
export const seen = visible(
  applications,
  '申请单',
  (one, call) => one.orgId === call.org.id || isIn(maker, call),
)

/**
 * An application's log is open to those who may see the application. Demo applications get their
 * creation entry here, in the name of the station's first engineer.
 */
export const log = operationLog(
  'SERVICE_APPLY',
  (id, call) => seen(call).need(id),
  () =>
    applications.demo().map(({ id, orgId, creatTime }) => ({
      busiId: id,
      operatorName: engineersOf(orgId)[0].name,
      operateContent: '创建申请单',
      operateTime: creatTime,
    })),
)

/**
 * A row holds the statuses a step may start from, its result and the refusal shown to users. A
 * rejected application can be submitted again directly, or saved, which makes it a draft.
 */
export const step = steps(applications, 'orderStatus', {
  save: [[saved, rejected], saved, '该申请单当前不能编辑'],
  submit: [[saved, rejected], inReview, '该申请单当前不能提交'],
  cancel: [[saved, rejected], cancelled, '该申请单当前不能取消'],
  // The outcome of a request takes the step of the same name.
  passed: [[inReview], passed],
  rejected: [[inReview], rejected],
  withdrawn: [[inReview], saved],
})

const requestKind = '服务申请'
/**
 * The outcome is used as the key into `step`, so renaming one of the last three rows above would
 * break the link. The request holds only an id, and the application is looked up when the outcome
 * arrives.
 */
const requests = approvalKind<{ id: number }>(
  requestKind,
  ({ data }, outcome) => void step[outcome](applications.get(data.id)!),
)

/**
 * Describes a request without starting it, so that demo requests and real ones have the same
 * title, link and single step for the factory's reviewer.
 */
const requestAbout = (
  { id, orderNo, orderType, workOrderId }: Stored<Application>,
  applicant: Stored<Member>,
) => {
  const repair = serviceOrders.get(workOrderId)!
  return {
    title: `${orderType === outing ? '外出申请' : '外购让渡申请'} ${orderNo} ${repair.contactMan}`,
    appUrl: `/serviceStation/serviceApply/index?workOrderNo=${repair.orderNo}`,
    applicant,
    steps: { 厂家审批: [reviewerId()] },
    data: { id },
  }
}
/**
 * Starts the request and returns its id, which the caller must store as `approvalId` to keep the
 * two linked.
 */
export const askFactory = (application: Stored<Application>, applicant: Stored<Member>) =>
  requests.start(requestAbout(application, applicant)).id

// What matters is that an application could be submitted again and had a request before. A draft
// that was never submitted has no `approvalId` and is left out, as is one whose order was given
// up, since it can go no further.
refusalsIn(
  applications,
  one => step.submit.isPossible(one) && !isGivenUp(serviceOrders.get(one.workOrderId)!) && one.approvalId,
  ({ id, workOrderId, orderType }) =>
    `/serviceStation/serviceApply/detail?applyOrderId=${id}&workOrderId=${workOrderId}&orderType=${orderType}&isEdit=1`,
)

/** Ends the open applications of an order that was given up. */
export function giveUpApplications({ id: workOrderId }: Stored<Order>, reason: string) {
  for (const application of applications.where('workOrderId', workOrderId)) {
    const { id, orderStatus, approvalId } = application
    // Review is no status to cancel from, so the request is ended before the cancel is tried.
    if (orderStatus === inReview) endRequest(approvalId, reason)
    // This leaves passed and already cancelled applications untouched and without a log entry.
    if (!step.cancel.isPossible(application)) continue
    step.cancel(application)
    log(id, { name: '系统' }, '取消申请单', { remark: reason })
  }
}
