import dayjs from 'dayjs'
import { attempt, compact, omit, pick } from 'es-toolkit'
import { anyOf, factoryService, stationManagers, stations as stationStaff, withCode } from '@/api/audience'
import { type OrderStatus } from '@/api/serviceStation/serviceOrder'
import * as api from '@/api/svcdesk/reservation'
import { serviceTypes } from '@/api/svcdesk/reservation'
import { centreStaff, replyTypes } from '@/api/svcdesk/workOrders'
import { approvalWatchers } from '@server/core/approvals'
import { isDay, inDays, now, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { push } from '@server/core/push'
import { visible } from '@server/core/records'
import { Refusal, refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { isOneOf } from '@server/core/standing'
import { todosAbout } from '@server/office/todos'
import { abnormalFinish } from '@server/serviceStation/serviceOrder/abnormalFinish'
import { demoOrderId, demoStations, type DemoJob } from '@server/serviceStation/serviceOrder/cast'
import { seenOrders, serviceOrders } from '@server/serviceStation/serviceOrder'
import { siteOf, stations } from '@server/stations/stations'
import { plateOf, truckMeant } from '@server/trucks/trucks'
import { demoOwner } from './customers'
import { addReply, orderInWork, workersOn, workOrders } from './workOrders'

interface Reservation
  extends
    Pick<
      api.ReservationOrder,
      | 'orderNo'
      | 'serviceType'
      | 'serviceStationId'
      | 'truckVin'
      | 'customerName'
      | 'customerPhone'
      | 'reserveTime'
      | 'workOrderId'
      | 'faultItems'
      | 'faultDescription'
      | 'cancelReason'
    >,
    Pick<api.ReservationUpdate, 'startTime' | 'endTime'> {
  createTime: string
  /** The work order of the service centre that it was made from. */
  issueId?: number
  /** How it ended without a service order. */
  end?: 'CANCELED' | 'COMPLETED'
}

const { repair, maintenance } = serviceTypes

function demoTransferred(job: DemoJob, serviceStationId: number): Reservation {
  const { id, type, truckVin, contactMan, contactPhone, submitTime, techDesc } = serviceOrders.get(
    demoOrderId(job, serviceStationId),
  )!
  return {
    orderNo: orderNumber('YY', submitTime),
    serviceType: type === 'IN_MAINTENANCE' ? maintenance : repair,
    serviceStationId,
    truckVin,
    customerName: contactMan,
    customerPhone: contactPhone,
    createTime: submitTime,
    reserveTime: submitTime.slice(0, 10),
    faultDescription: techDesc,
    workOrderId: id,
  }
}

const wishes: [serviceType: number, faultItems: string, faultDescription: string, cancelReason?: string][] = [
  [repair, '灯具检修', '左前大灯不亮', '客户行程有变，取消到店'],
  [maintenance, '四万公里保养', '顺便检查轮胎磨损'],
  [repair, '空调检修', '空调出风有异味'],
  [repair, '悬架检修', '过减速带时后桥异响'],
]

export const reservations = collection<Reservation>('reservations', () =>
  demoStations.toReversed().flatMap(serviceStationId => [
    ...(['paid', 'maintenance', 'newRepair'] as const).map(job => demoTransferred(job, serviceStationId)),
    ...wishes.map(([serviceType, faultItems, faultDescription, cancelReason], index): Reservation => {
      const { name, phone, vins } = demoOwner(index + serviceStationId)
      return {
        orderNo: orderNumber('YY'),
        serviceType,
        serviceStationId,
        truckVin: vins[0],
        customerName: name,
        customerPhone: phone,
        createTime: nowText(),
        reserveTime: inDays(index),
        faultItems,
        faultDescription,
        ...(cancelReason && { cancelReason, end: 'CANCELED' }),
      }
    }),
  ]),
)

const progress: Record<OrderStatus, api.ReservationOrder['status']> = {
  NO_CONFIRM: 'TRANSFERRED',
  NO_DISPATCHED: 'TRANSFERRED',
  DISPATCHED: 'PROCESSING',
  ABNORMAL_FINISH_AUDIT: 'PROCESSING',
  FINISHED_IN_STATION: 'COMPLETED',
  FINISHED: 'COMPLETED',
  NOT_EVALUATE: 'COMPLETED',
  REFUSED: 'CANCELED',
  CANCELED: 'CANCELED',
  ABNORMAL_FINISH: 'CANCELED',
}

function shown(reservation: Stored<Reservation>): api.ReservationOrder {
  const order = serviceOrders.get(reservation.workOrderId)
  const station = stations.get(reservation.serviceStationId)
  const status = reservation.end ?? (order ? progress[order.status] : 'RESERVED')
  const { truckVin } = order ?? reservation // the station may have corrected it
  return {
    ...omit(reservation, ['createTime', 'issueId', 'end']),
    truckVin,
    status,
    statusCode: api.statusCodeOf(status),
    serviceStationName: station?.name ?? '',
    stationType: station?.type === 'SOCIAL' ? api.thirdParty : 1,
    truckPlate: plateOf(truckVin),
    transferTime: order?.submitTime,
    workOrderNo: order?.orderNo,
    cancelReason: reservation.cancelReason ?? order?.abnormalDesc,
    updateEnable: status === 'RESERVED',
  }
}

todosAbout(reservations, (some, member) =>
  isOneOf(stationManagers, member)
    ? some
        .filter(one => one.serviceStationId === member.orgId && !one.end && !one.workOrderId)
        .map(({ orderNo, customerName, reserveTime, createTime }) => ({
          bizNo: orderNo,
          bizTypeDesc: '预约单',
          title: `${customerName}预约 ${reserveTime} 到店`,
          appUrl: `/svcdesk/reservation/index?orderNo=${orderNo}`, // only the list turns it into a service order
          submitted: createTime,
          due: dayjs(reserveTime).endOf('day'),
        }))
    : [],
)

const everybody = anyOf(stationStaff, factoryService)
const seen = visible(
  reservations,
  '预约单',
  (one, call) => one.serviceStationId === call.org.id || isIn(factoryService, call),
)

function list({ statusCode, orderNo, ...page }: Parameters<typeof api.appointmentorderList>[0], call: Call) {
  const found = seen(call).all(
    one => finds(orderNo, one.orderNo) && (!statusCode || shown(one).statusCode === statusCode),
  )
  return pageOf(found.toReversed(), page, shown)
}
serve(api.appointmentorderList, stationStaff, list)
serve(api.appointmentorderListFactory, factoryService, list)
serve(api.getAppointmentDetail, everybody, ({ id }, call) => {
  const reservation = shown(seen(call).need(id))
  // Its service order may be another station's by now.
  const [, order] = attempt(() => seenOrders(call).need(reservation.workOrderId))
  return { ...reservation, workOrderId: order?.id }
})

function openReservation(id: number, call: Call) {
  const [held] = seen(call).all(one => one.id === id)
  refuseUnless(held, '预约单已转给其他服务站') // since none is ever deleted
  const reservation = shown(held)
  refuseUnless(reservation.updateEnable, '该预约单已处理')
  return reservation
}

/** A repair at the station, which waits for its crew. */
function newServiceOrder(job: Omit<Reservation, 'orderNo' | 'createTime' | 'reserveTime'>) {
  const station = stations.get(job.serviceStationId)!
  return serviceOrders.insert({
    orgId: station.id,
    orderNo: orderNumber('WO'),
    type: job.serviceType === maintenance ? 'IN_MAINTENANCE' : 'IN_REPAIR',
    status: 'NO_DISPATCHED',
    contactMan: job.customerName,
    contactPhone: job.customerPhone,
    truckVin: job.truckVin,
    submitTime: nowText(),
    techDesc: compact([job.faultItems, job.faultDescription]).join('：'),
    isFirstMaintain: 0,
    truckLocation: siteOf(station),
    workerIdList: [],
    dispatches: [],
    marks: {},
    photos: [],
  })
}

/** The customer had called the service centre: its agent looks for another way, or whoever stands in for him. */
function tellCentre(order: ReturnType<typeof workOrders.get>, issued: string, orderNo: string, reason = '') {
  if (!order) return
  const page = `/svcdesk/myOrder/details?id=${order.id}` as const
  for (const id of workersOn(order)) push(id, issued, `${orderNo} 异常完工：${reason}`, page)
}

approvalWatchers.push(({ kind, state, data }) => {
  if (kind !== abnormalFinish || state !== 'passed') return
  const { id, orderNo, abnormalOption, abnormalDesc } = serviceOrders.get((data as { id: number }).id)!
  const reservation = reservations.find(one => one.workOrderId === id)
  const order = reservation
    ? workOrders.get(reservation.issueId)
    : workOrders.find(({ replies }) => replies.some(one => one.issuedNo === orderNo))
  const reason = stationDictionaries.textOf('work_order_abnormal_reason', abnormalOption)
  tellCentre(order, '服务工单', orderNo, compact([reason, abnormalDesc]).join('，'))
})

serve(api.updateAppointment, everybody, (update, call) => {
  const { id, type, finishType, cancelReason, startTime, endTime } = update
  const reservation = openReservation(id, call)
  if (type === api.updateTypes.transfer) {
    if (!isIn(withCode(api.forwardCode), call)) throw new Refusal('没有转服务工单的权限', 403, 403)
    reservations.update(id, { workOrderId: newServiceOrder(reservation).id })
    return { id }
  }
  refuseWrong([
    [type === api.updateTypes.complete && reservation.stationType !== api.thirdParty, '请转服务工单后完工'],
    ...api.completionChecks(update),
    [
      (cancelReason?.length ?? 0) > api.longestTexts.cancelReason,
      `异常完工原因不能超过${api.longestTexts.cancelReason}个字`,
    ],
  ])
  const ended = reservations.update(id, {
    end:
      type === api.updateTypes.complete && finishType === api.repairResults.done ? 'COMPLETED' : 'CANCELED',
    cancelReason,
    startTime,
    endTime,
  })
  if (ended.end === 'CANCELED')
    tellCentre(workOrders.get(ended.issueId), '预约单', ended.orderNo, cancelReason)
  return { id }
})

/** A reservation may keep its day, though that has passed. */
function jobOf(request: api.ServiceRequest, reservedDay?: string) {
  const { type, maintain, date, serviceStationId, remark } = request
  const isReservation = type === api.requestTypes.reservation
  refuseWrong([
    ...api.requestChecks(request),
    [isReservation && !isDay(date), '请选择预约日期'],
    [isReservation && date !== reservedDay && dayjs(date).isBefore(now(), 'day'), '预约日期不能早于今天'],
    [!stations.get(serviceStationId), '请选择服务站'],
    [remark.length > api.longestTexts.remark, `问题说明不能超过${api.longestTexts.remark}个字`],
  ])
  const truck = truckMeant(request.truckVin)
  refuseUnless(truck, '未找到该车辆，请核对车架号')
  return {
    serviceType: maintain,
    serviceStationId,
    truckVin: truck.vin,
    reserveTime: date,
    faultDescription: remark,
  }
}

serve(api.changeAppointment, everybody, (request, call) => {
  const { id, reserveTime } = openReservation(request.issueId, call)
  reservations.update(id, jobOf({ ...request, type: api.requestTypes.reservation }, reserveTime))
})

serve(api.issueServiceOrder, centreStaff, (request, call) => {
  const order = orderInWork(request.issueId, call)
  refuseUnless(order.responded, '请联系客户！')
  const job = { ...jobOf(request), ...pick(order, ['customerName', 'customerPhone']) }
  job.faultDescription ||= order.content
  const isServiceOrder = request.type === api.requestTypes.serviceOrder
  const { orderNo } = isServiceOrder
    ? newServiceOrder(job)
    : reservations.insert({ ...job, issueId: order.id, orderNo: orderNumber('YY'), createTime: nowText() })
  const content = `已向${stations.get(job.serviceStationId)!.name}下发${isServiceOrder ? '服务工单' : '预约服务单'} ${orderNo}`
  addReply(order, replyTypes.message, { content }, call, { issuedNo: orderNo })
})

serve(api.searchReservableStations, everybody, ({ name, stationKind }) =>
  stations
    .all(
      one =>
        finds(name, one.name) &&
        (!stationKind || (one.type === 'SOCIAL') === (stationKind === api.stationKinds.thirdParty)),
    )
    .map(one => pick(one, ['id', 'name'])),
)

serve(api.findReservableTruck, everybody, ({ vin }) => ({ plate: truckMeant(vin)?.plate }))
