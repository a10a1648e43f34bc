/*
 * Serves the reading side of service applications: lists for stations and the maker, and the page
 * of a single one. Both start from `seen`, so the same functions serve either audience and each
 * caller gets only what they may see. Much of what is shown is not stored on the application but
 * gathered from its service order, the truck, the station and the approval request.
 */
import { pick } from 'es-toolkit'
import { homeStations, maker } from '@/api/audience'
import * as api from '@/api/serviceStation/serviceApply'
import { earlierSteps } from '@server/core/approvalFlow'
import { approvals, canDecide, canWithdraw } from '@server/core/approvals'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { organisations } from '@server/core/people'
import { serve, type Call } from '@server/core/serve'
import { plateOf, truckWithVin } from '@server/trucks/trucks'
import { codesOf, seenOrders, serviceOrders, truckPlaceOf } from '../serviceOrder'
import { seen, type Application } from './records'

const { outing } = api.applyKinds

/**
 * Both rights depend on the request and the member who asks, so the same application can answer
 * differently to two colleagues.
 */
const rightsOn = ({ approvalId }: Application, { member }: Call) => ({
  canWithDraw: canWithdraw(approvalId, member),
  canAudit: canDecide(approvalId, member),
})

function list(
  { orderStatus, orderType, workOrderNo, approvaledMyself, ...page }: api.ApplyQuery,
  call: Call,
) {
  // A filter left empty does not narrow the list. With `approvaledMyself`, only applications that
  // the caller can decide now remain.
  const found = seen(call).all(
    one =>
      (!orderStatus || one.orderStatus === orderStatus) &&
      (!orderType || one.orderType === orderType) &&
      (!approvaledMyself || rightsOn(one, call).canAudit) &&
      finds(workOrderNo, serviceOrders.get(one.workOrderId)!.orderNo),
  )
  found.sort(latestBy('creatTime'))
  return pageOf(found, page, application => {
    const { workOrderId, orgId } = application
    // The order is taken to exist for every application; truck data may be missing, and the
    // warranty date is then undefined.
    const order = serviceOrders.get(workOrderId)!
    return {
      ...rightsOn(application, call),
      ...pick(application, [
        'id',
        'orderNo',
        'orderType',
        'orderStatus',
        'workOrderId',
        'mileage',
        'creatTime',
      ]),
      workOrderNo: order.orderNo,
      truckVin: order.truckVin,
      warrantyStartDate: truckWithVin(order.truckVin)?.deliveredOn,
      franchiseeName: organisations.get(orgId)!.name,
    }
  })
}

serve(api.applyList, homeStations, list)
serve(api.serviceApplyList, homeStations, list)
serve(api.applyFactoryList, maker, list)

/** An application, or without its id what the form of a new one shows of the service order. */
function detail(
  { applyOrderId, workOrderId }: Parameters<typeof api.outBuyFactory>[0],
  call: Call,
): api.ApplyDetail {
  // A given id must be one the caller may see. Without an id no search is made for an existing
  // application, and the answer describes a new one.
  const application = applyOrderId ? seen(call).need(applyOrderId) : undefined
  // The application's own order takes precedence over the one in the query, and the caller needs
  // access to that order too.
  const order = seenOrders(call).need(application?.workOrderId ?? workOrderId)
  // With no application the kind falls back to an outing, so a new form gets the outing layout
  // below.
  const { orderNo, orderStatus, orderType = outing, reason, items, approvalId } = application ?? {}
  const isOuting = orderType === outing
  const { depart } = order.marks
  // It is one source or the other, never a mix: a stored application without a place does not
  // borrow the order's departure mark.
  const { mileage, longitude, latitude, workerDepartAddress } = application ?? {
    ...depart,
    mileage: order.actualMileage,
    workerDepartAddress: depart?.address,
  }
  const { typeCode, statusCode } = codesOf(order)
  // Only a request has earlier steps that a rejection could go back to; otherwise the nodes are an
  // empty list.
  const approval = approvals.get(approvalId)
  // The two kinds differ in shape: an outing has its status in `baseInfo` and its reason in
  // `outgoingInfo`, while purchases have status, reason and items at the top level.
  return {
    baseInfo: {
      orderNo,
      orderStatus: isOuting ? orderStatus : undefined,
      workOrderNo: order.orderNo,
      workOrderType: typeCode,
      workOrderStatus: statusCode,
      franchiseeName: organisations.get(order.orgId)!.name,
      truckVin: order.truckVin,
      plate: plateOf(order.truckVin),
      truckOwnerName: order.contactMan,
      truckOwnerPhone: order.contactPhone,
      truckLocationAddress: truckPlaceOf(order).address,
      workerDepartAddress,
    },
    ...(isOuting
      ? { outgoingInfo: { orderType, originalMileage: mileage, reason, longitude, latitude } }
      : { orderStatus, reason, outBuyReleaseInfos: items }),
    availableRejectNodes: (approval ? earlierSteps(approval) : []).map(({ name, tasks }) => ({
      processNodeId: name,
      userName: tasks.map(task => task.name).join('、'),
    })),
  }
}
// The calls for outings and for purchases share one function, since the kind is read from the
// application and not from the call.
for (const operation of [api.applyDetailFranchisees, api.outBuyFranchisees])
  serve(operation, homeStations, detail)
for (const operation of [api.applyDetailFactory, api.outBuyFactory]) serve(operation, maker, detail)
