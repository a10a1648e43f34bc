// Jobs that the service centre gives to stations, directly or as a reservation, and their progress.
import dayjs from 'dayjs'
import { compact, pick } from 'es-toolkit'
import { withCode } from '@/api/audience'
import * as api from '@/api/svcdesk/reservation'
import { centreStaff, isClosed, replyTypes } from '@/api/svcdesk/workOrders'
import { approvalWatchers } from '@server/core/approvals'
import { isDay, now, nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { finds } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { members } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { abnormalFinish } from '@server/serviceStation/serviceOrder/abnormalFinish'
import { serviceOrders, whyGivenUp } from '@server/serviceStation/serviceOrder'
import type { Order } from '@server/serviceStation/serviceOrder/kinds'
import { stations } from '@server/stations/stations'
import { truckMeant } from '@server/trucks/trucks'
import { reservationStaff, openReservation, reservations, type Reservation } from './reservations'
import type { WorkOrder } from './kinds'
import { addReply, orderInWork, tellHandlers, workOrders } from './workOrders'

/**
 * Serves both a reservation that a station turns into an order and a job that the centre issues
 * directly. Any service type but maintenance becomes a repair. `techDesc` joins the texts that
 * exist: '空调检修' and '空调出风有异味' give '空调检修：空调出风有异味', and without fault items the description stands
 * alone.
 */
const addServiceOrder = (job: Omit<Reservation, 'orderNo' | 'createTime' | 'reserveTime'>) =>
  serviceOrders.insert({
    orgId: job.serviceStationId,
    orderNo: orderNumber('WO'),
    type: job.serviceType === api.serviceTypes.maintenance ? 'IN_MAINTENANCE' : 'IN_REPAIR',
    status: 'NO_DISPATCHED',
    contactMan: job.customerName,
    contactPhone: job.customerPhone,
    truckVin: job.truckVin,
    submitTime: nowText(),
    techDesc: compact([job.faultItems, job.faultDescription]).join('：'),
    isFirstMaintain: 0,
    workerIdList: [],
    dispatches: [],
    marks: {},
    photos: [],
  })

/**
 * Adds a station's progress to the work order of the customer's call, and tells its handler: a customer who has called
 * the service centre asks there about his truck.
 */
function tellCentre(
  order: Stored<WorkOrder> | undefined,
  issuedNo: string,
  content: string,
  writer: Pick<Call, 'member'>,
) {
  // Callers pass the result of their lookup as it is. A job that didn't start with a call to the
  // centre has no work order, and then there is nobody to tell.
  if (!order) return
  addReply(order, replyTypes.message, { content }, writer, { issuedNo })
  tellHandlers(order, content)
}

/** The work order of the service centre from which a repair has come. */
function workOrderBehind({ id, orderNo }: Stored<Order>) {
  // There are two ways back to the call. A repair made from a reservation leads through the
  // reservation's `issueId`; one issued directly is found by its number, which `issueServiceOrder`
  // left as `issuedNo` in a reply.
  const reservation = reservations.find(one => one.workOrderId === id)
  return reservation
    ? workOrders.get(reservation.issueId)
    : workOrders.find(({ replies }) => replies.some(one => one.issuedNo === orderNo))
}

approvalWatchers.push(({ kind, state, data, applicantId }) => {
  // Watchers hear of other kinds and states of approval too, so everything but a passed abnormal
  // finish is left alone.
  if (kind !== abnormalFinish || state !== 'passed') return
  const repair = serviceOrders.get((data as { id: number }).id)!
  const { orderNo } = repair
  // No `Call` is at hand in a watcher, so the reply is written in the name of the member who
  // applied for the abnormal finish.
  const member = members.get(applicantId)!
  tellCentre(workOrderBehind(repair), orderNo, `服务工单 ${orderNo} 异常完工：${whyGivenUp(repair)}`, {
    member,
  })
})

/** The order while it is open. A closed order is only told when a station's job has failed. */
const whileOpen = (order?: Stored<WorkOrder>) => (order && !isClosed(order) ? order : undefined)

/**
 * For news on the way: nothing is written if the repair has no work order behind it or that order
 * is closed.
 */
export const noteForCentre = (repair: Stored<Order>, news: string, call: Call) =>
  tellCentre(whileOpen(workOrderBehind(repair)), repair.orderNo, `服务工单 ${repair.orderNo} ${news}`, call)

serve(api.updateAppointment, reservationStaff, (update, call) => {
  const { id, type, finishType, cancelReason, startTime, endTime } = update
  const reservation = openReservation(id, call)
  if (type === api.updateTypes.transfer) {
    // Making a service order needs a right of its own beyond `reservationStaff`, and it is checked
    // before anything is written.
    refuseUnless(isIn(withCode(api.forwardCode), call), '您没有转服务工单的权限', 403)
    // The order is inserted first because the reservation needs its id. From then on the
    // reservation's status follows that order, and `openReservation` refuses further changes.
    reservations.update(id, { workOrderId: addServiceOrder(reservation).id })
    return { id }
  }
  // Only a third-party station may complete a reservation directly; others must first turn it into
  // a service order. All checks stand before the update, so a refused request changes nothing.
  refuseWrong([
    [type === api.updateTypes.complete && reservation.stationType !== api.thirdParty, '请转服务工单后完工'],
    ...api.completionChecks(update),
    [
      (cancelReason?.length ?? 0) > api.longestTexts.cancelReason,
      `异常完工原因不能超过${api.longestTexts.cancelReason}个字`,
    ],
  ])
  // Both conditions must hold for `COMPLETED`. A cancellation, or a completion with any other
  // result, ends as `CANCELED`.
  const isDone = type === api.updateTypes.complete && finishType === api.repairResults.done
  // `issueId` comes from the updated record, since the row from `openReservation` leaves it out.
  const { issueId, orderNo } = reservations.update(id, {
    end: isDone ? 'COMPLETED' : 'CANCELED',
    cancelReason,
    startTime,
    endTime,
  })
  const workOrder = workOrders.get(issueId)
  // Success is told only to an open work order, but a failure also reaches a closed one, because
  // the customer's problem is still there.
  if (isDone) tellCentre(whileOpen(workOrder), orderNo, `预约单 ${orderNo} 已完工`, call)
  else tellCentre(workOrder, orderNo, `预约单 ${orderNo} 异常完工：${cancelReason}`, call)
  return { id }
})

/** The job that a request asks for. A reservation may keep its day, also if it has passed. */
function jobOf(request: api.ServiceRequest, reservedDay?: string) {
  const { type, maintain, date, serviceStationId, remark } = request
  const isReservation = type === api.requestTypes.reservation
  // Days are compared, not times, so today is accepted. A past day passes only if it equals
  // `reservedDay`, which lets staff correct the remark of an overdue reservation without moving
  // it. Without `reservedDay`, as when the centre issues a job, past days are refused. A direct
  // service order skips both of these date checks.
  refuseWrong([
    ...api.requestChecks(request),
    [isReservation && !isDay(date), '请选择预约日期'],
    [isReservation && date !== reservedDay && dayjs(date).isBefore(now(), 'day'), '预约日期不能早于今天'],
    [!stations.get(serviceStationId), '请选择服务站'],
    [remark.length > api.longestTexts.remark, `问题说明不能超过${api.longestTexts.remark}个字`],
  ])
  const truck = truckMeant(request.truckVin)
  refuseUnless(truck, '未找到该车辆，请核对车架号')
  // The VIN is taken from the truck found, not from the text of the request.
  return {
    serviceType: maintain,
    serviceStationId,
    truckVin: truck.vin,
    reserveTime: date,
    faultDescription: remark,
  }
}

serve(api.changeAppointment, reservationStaff, (request, call) => {
  const { id, reserveTime, serviceStationId } = openReservation(request.issueId, call)
  // The type is set here so that the date checks apply whatever type the request carries.
  const job = jobOf({ ...request, type: api.requestTypes.reservation }, reserveTime)
  const isMoved = job.serviceStationId !== serviceStationId
  // `handedOn` changes only with the station. A new day alone leaves the to-do's submission time
  // as it was.
  const { issueId, orderNo } = reservations.update(id, { ...job, ...(isMoved && { handedOn: nowText() }) })
  // A change of truck, service type or remark alone is saved without telling the centre.
  if (job.reserveTime === reserveTime && !isMoved) return
  const news = `预约单 ${orderNo} 已改为${stations.get(job.serviceStationId)!.name}，${job.reserveTime} 到店`
  tellCentre(whileOpen(workOrders.get(issueId)), orderNo, news, call)
})

serve(api.issueServiceOrder, centreStaff, (request, call) => {
  const order = orderInWork(request.issueId, call)
  refuseUnless(order.responded, '请联系客户！')
  // The customer and the fault come from the work order, so the request can't replace them:
  // `customer` is spread last into `job`.
  const customer = { ...pick(order, ['customerName', 'customerPhone']), faultItems: order.content }
  const job = { ...jobOf(request), ...customer }
  const isServiceOrder = request.type === api.requestTypes.serviceOrder
  // A reservation keeps `issueId` as its way back to the work order. A service order has no such
  // field and depends on the reply added at the end.
  const { orderNo } = isServiceOrder
    ? addServiceOrder(job)
    : reservations.insert({ ...job, issueId: order.id, orderNo: orderNumber('YY'), createTime: nowText() })
  const content = `已向${stations.get(job.serviceStationId)!.name}下发${isServiceOrder ? '服务工单' : '预约服务单'} ${orderNo}`
  // `issuedNo` must be the new job's number, or `workOrderBehind` couldn't find this work order
  // for a directly issued repair.
  addReply(order, replyTypes.message, { content }, call, { issuedNo: orderNo })
})

// Without a kind all stations match. The third-party kind keeps the `SOCIAL` ones, and any other
// kind keeps the rest.
serve(api.searchReservableStations, reservationStaff, ({ name, stationKind }) =>
  stations
    .all(
      one =>
        finds(name, one.name) &&
        (!stationKind || (one.type === 'SOCIAL') === (stationKind === api.stationKinds.thirdParty)),
    )
    .map(one => pick(one, ['id', 'name'])),
)

// An unknown truck gives an undefined plate instead of a refusal.
serve(api.findReservableTruck, reservationStaff, ({ vin }) => ({ plate: truckMeant(vin)?.plate }))
