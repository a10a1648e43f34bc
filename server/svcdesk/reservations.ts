/*
 * Keeps the reservations of customers at stations and derives what the staff see of them. A stored
 * row holds only its own facts, while status, station name, plate and transfer time are worked out
 * by `reservationRow` from the service order, the station and the truck whenever a row is shown. A
 * reservation stays open until either `end` or `workOrderId` is set. Lists and details start from
 * `seenReservations`, which limits the rows to those the caller may see, and `openReservation`
 * adds the check that must come before a change.
 */
import dayjs from 'dayjs'
import { attempt, omit } from 'es-toolkit'
import { anyOf, factoryService, stationManagers, stations as stationStaff } from '@/api/audience'
import type { OrderStatus } from '@/api/serviceStation/serviceOrder'
import * as api from '@/api/svcdesk/reservation'
import { serviceTypes } from '@/api/svcdesk/reservation'
import { inDays, nowText, today } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { dueFirst, finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { isOneOf } from '@server/core/standing'
import { todosAbout } from '@server/office/todos'
import { demoOrderId, demoStations, type DemoJob } from '@server/serviceStation/serviceOrder/cast'
import { seenOrders, serviceOrders, whyGivenUp } from '@server/serviceStation/serviceOrder'
import { stations } from '@server/stations/stations'
import { plateOf } from '@server/trucks/trucks'
import { demoOwner } from './customers'

/** A reservation without the fields that come from the station, the truck and the service order. */
export interface Reservation extends Omit<
  api.ReservationOrder,
  | 'id'
  | 'status'
  | 'statusCode'
  | 'serviceStationName'
  | 'stationType'
  | 'truckPlate'
  | 'transferTime'
  | 'workOrderNo'
  | 'updateEnable'
> {
  /**
   * Stays out of the rows sent to clients. It dates the station's to-do unless `handedOn` takes
   * its place.
   */
  createTime: string
  /** The time at which the reservation came from another station. */
  handedOn?: string
  /** The service centre's work order from which the reservation was made. */
  issueId?: number
  /** How the reservation ended, if without a service order. */
  end?: 'CANCELED' | 'COMPLETED'
}

const { repair, maintenance } = serviceTypes

/** The reservation from which a demo service order was made. */
function demoReservationBehind(job: DemoJob, serviceStationId: number): Reservation {
  // The `!` relies on each demo station having a service order for each job asked for. A missing
  // one would throw here while the demo rows are made.
  const { id, type, truckVin, contactMan, contactPhone, submitTime, techDesc } = serviceOrders.get(
    demoOrderId(job, serviceStationId),
  )!
  // Day and creation time both come from the order's `submitTime`, whose first ten characters are
  // taken as the day. `end` stays unset, so the status follows the order through `workOrderId`.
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

/**
 * The position of an entry matters: its index helps to pick the owner and sets the reserved day.
 * An entry with a fourth element becomes a canceled reservation.
 */
const wishes: [serviceType: number, faultItems: string, faultDescription: string, cancelReason?: string][] = [
  [repair, '灯具检修', '左前大灯不亮', '客户行程有变，取消到店'],
  [maintenance, '四万公里保养', '顺便检查轮胎磨损'],
  [repair, '空调检修', '空调出风有异味'],
  [repair, '悬架检修', '过减速带时后桥异响'],
]

/**
 * Each demo station gets seven rows: three that already have a service order and four from
 * `wishes`. `toReversed` works on a copy, so `demoStations` keeps its order.
 */
export const reservations = collection<Reservation>('reservations', () =>
  demoStations.toReversed().flatMap(serviceStationId => [
    ...(['paid', 'maintenance', 'newRepair'] as const).map(job =>
      demoReservationBehind(job, serviceStationId),
    ),
    ...wishes.map(([serviceType, faultItems, faultDescription, cancelReason], index): Reservation => {
      // Adding the station's id shifts the owners from station to station: for id 5 the four
      // wishes ask for owners 5, 6, 7 and 8.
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

/**
 * Being a `Record` over `OrderStatus`, this fails to compile when a new order status has no entry,
 * so no order can leave its reservation without a status.
 */
const statusByOrder: Record<OrderStatus, api.ReservationOrder['status']> = {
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

function reservationRow(reservation: Stored<Reservation>): api.ReservationOrder {
  const order = serviceOrders.get(reservation.workOrderId)
  const station = stations.get(reservation.serviceStationId)
  // `end` goes first, then the order's status, and a reservation with neither is `RESERVED`. With
  // an order that is `DISPATCHED`, for example, the row says `PROCESSING` and `updateEnable` is
  // false.
  const status = reservation.end ?? (order ? statusByOrder[order.status] : 'RESERVED')
  const { truckVin } = order ?? reservation // the station may have corrected it
  // The omitted fields are for the server's own use, so callers that need `issueId` must read it
  // from the stored reservation. A reason stored here wins over the one found in the service
  // order.
  return {
    ...omit(reservation, ['createTime', 'handedOn', 'issueId', 'end']),
    truckVin,
    status,
    statusCode: api.statusCodeOf(status),
    serviceStationName: station?.name ?? '',
    stationType: station?.type === 'SOCIAL' ? api.thirdParty : 1,
    truckPlate: plateOf(truckVin),
    transferTime: order?.submitTime,
    workOrderNo: order?.orderNo,
    cancelReason: reservation.cancelReason ?? (order && whyGivenUp(order)),
    updateEnable: status === 'RESERVED',
  }
}

/**
 * Looks at stored fields alone, so it can sort and filter without fetching the service order.
 */
const isOpen = ({ end, workOrderId }: Reservation) => !end && !workOrderId

// Station managers get one to-do for each open reservation of their own station. It falls due at
// the end of the reserved day, and drops out of this result once the reservation has ended or has
// a service order.
todosAbout(reservations, (some, member) =>
  isOneOf(stationManagers, member)
    ? some
        .filter(one => one.serviceStationId === member.orgId && isOpen(one))
        .map(({ orderNo, customerName, reserveTime, createTime, handedOn = createTime }) => ({
          bizNo: orderNo,
          bizTypeDesc: '预约单',
          title: `${customerName}预约 ${reserveTime} 到店`,
          appUrl: `/svcdesk/reservation/index?orderNo=${orderNo}`, // the list has the button that makes a service order
          submitted: handedOn,
          due: dayjs(reserveTime).endOf('day'),
        }))
    : [],
)

export const reservationStaff = anyOf(stationStaff, factoryService)
/**
 * Moving a reservation to another station takes it from the sight of the former one, while the
 * factory's service staff see the reservations of all stations.
 */
const seenReservations = visible(
  reservations,
  '预约单',
  (one, call) => one.serviceStationId === call.org.id || isIn(factoryService, call),
)

function list({ statusCode, orderNo, ...page }: Parameters<typeof api.appointmentorderList>[0], call: Call) {
  // The status isn't stored, so filtering by it means building the row first. The order number is
  // tested before that to spare the work, and a missing `statusCode` lets every status through.
  const found = seenReservations(call).all(
    one => finds(orderNo, one.orderNo) && (!statusCode || reservationRow(one).statusCode === statusCode),
  )
  // Reservations for past days stand below the others, since the station can't cancel them.
  const rows = dueFirst(
    found,
    one => isOpen(one) && one.reserveTime >= today(),
    one => one.reserveTime,
  )
  return pageOf(rows, page, reservationRow)
}
serve(api.appointmentorderList, stationStaff, list)
serve(api.appointmentorderListFactory, factoryService, list)
serve(api.getAppointmentDetail, reservationStaff, ({ id }, call) => {
  const reservation = reservationRow(seenReservations(call).need(id))
  // The service order may have gone to another station, where the caller can't open it.
  const [, order] = attempt(() => seenOrders(call).need(reservation.workOrderId))
  // If the caller can't open the order, `workOrderId` becomes undefined, but `workOrderNo` remains
  // and the number can still be shown.
  return { ...reservation, workOrderId: order?.id }
})

/** A reservation that can still be changed. */
export function openReservation(id: number, call: Call) {
  // Searching with `all` gives an empty result for a reservation out of the caller's sight, so the
  // refusal below can say where it went.
  const [found] = seenReservations(call).all(one => one.id === id)
  refuseUnless(found, '预约单已转给其他服务站') // reservations are never deleted
  const reservation = reservationRow(found)
  // `updateEnable` follows the derived status, so this refuses both a reservation that has ended
  // and one whose service order has taken over.
  refuseUnless(reservation.updateEnable, '该预约单已处理')
  return reservation
}
