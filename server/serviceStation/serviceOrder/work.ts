/*
 * Handles the crew's side of a service order: dispatch, the drive, arrival, the start of the
 * repair, fetching a part, and corrections of mileage or VIN. An order carries two states:
 * `status`, moved by `step`, and the finer `repairStatusCode`, which moves only while a crew has
 * the order. The crew's handlers get their order from `needOrderInWork`, which checks reach,
 * progress and person, and then write the new progress and its mark in one update. A handler that
 * took the order another way would skip those checks.
 */
import { uniq } from 'es-toolkit'
import { factoryService, homeStations, stations, withCode } from '@/api/audience'
import * as api from '@/api/serviceStation/serviceOrder'
import {
  firstProgress,
  isWithCrew,
  orderCodes,
  REPAIR_STATUS,
  takesVin,
  workedAs,
} from '@/api/serviceStation/serviceOrder'
import type { Point } from '@/device/location'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { users } from '@server/core/people'
import { steps } from '@server/core/records'
import { statusChanged, refuseOffMap, refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { crewOf } from '@server/stations/stations'
import { truckWithVin } from '@server/trucks/trucks'
import { releaseCoupon } from '../coupons'
import { seenOrders, serviceOrders } from '.'
import type { Mark, MarkName, Order } from './kinds'
import { addressAt, isFreeTracker, kilometresBetween } from './trips'

const { NO_DEPART, HAVE_DEPART, HAVE_ARRIVE, START_REPAIR } = REPAIR_STATUS

/**
 * Each step lists the statuses it may start from, the one it leads to and, for some, the text of
 * its refusal. Changing the crew leads from `DISPATCHED` to itself. Giving up passes through
 * `ABNORMAL_FINISH_AUDIT`, from which the order either ends or resumes.
 */
export const step = steps(serviceOrders, 'status', {
  dispatchWorker: [['NO_DISPATCHED'], 'DISPATCHED', '该工单当前不能派工'],
  reassignWorker: [['DISPATCHED'], 'DISPATCHED', '该工单当前不能改派'],
  complete: [['DISPATCHED'], 'FINISHED_IN_STATION'],
  pay: [['FINISHED_IN_STATION'], 'FINISHED', '请先完成现场完工'],
  giveUp: [['DISPATCHED'], 'ABNORMAL_FINISH_AUDIT', '该工单当前不能异常完工'],
  allowGivingUp: [['ABNORMAL_FINISH_AUDIT'], 'ABNORMAL_FINISH'],
  resume: [['ABNORMAL_FINISH_AUDIT'], 'DISPATCHED'],
})

/** The users who can move an order on: on the road its leader, in the workshop any of its crew. */
function moversOf({ type, leaderId, workerIdList, repairStatusCode = 0 }: Order) {
  // A patrol order that the crew drives to, for example, is moved by its leader until
  // `HAVE_ARRIVE`, and from then on by anyone in the crew. Without a leader the whole crew may
  // act.
  const isLed = leaderId && (type === 'OUT_REPAIR' || repairStatusCode < HAVE_ARRIVE)
  return isLed ? [leaderId] : workerIdList
}

/** Returns an order that the caller can move on, if its repair status is one of `progress`, such as `HAVE_ARRIVE`. */
export function needOrderInWork(id: number, call: Call, ...progress: number[]) {
  const order = seenOrders(call).need(id)
  // Progress is checked before the person, so someone who repeats a finished step learns that the
  // status has changed.
  refuseUnless(isWithCrew(order) && progress.includes(order.repairStatusCode!), statusChanged)
  refuseUnless(moversOf(order).includes(call.user.id), '当前订单已派工')
  return order
}

/** The changes that enter the place and the time of a crew's step. */
export const withMark = ({ marks }: Order, name: MarkName, place: Omit<Mark, 'time'>) => ({
  marks: { ...marks, [name]: { ...place, time: nowText() } },
})

/**
 * Refuses a point off the map before looking it up. An empty address is filled in from the
 * coordinates.
 */
function placeOf(longitude: number, latitude: number, address = '') {
  refuseOffMap(longitude, latitude)
  return { longitude, latitude, address: address || addressAt({ longitude, latitude }) }
}
const departure = (form: Omit<Parameters<typeof api.startOff>[0], 'userId' | 'actualMileage'>) =>
  placeOf(form.workerDepartLongitude, form.workerDepartLatitude, form.workerDepartAddress)
const arrival = (form: Parameters<typeof api.startRepair>[0]) =>
  placeOf(form.workerArriveLongitude, form.workerArriveLatitude, form.workerArriveAddress)

/**
 * `void` drops the updated record, so a handler that ends with this returns nothing to the client.
 */
const change = ({ id }: Stored<Order>, changes: Partial<Order>) => void serviceOrders.update(id, changes)
const repairers = withCode(orderCodes.repair)

// `id` is the user's id and `accountId` the id of the crew entry. `submitOutUser` compares `id`
// with user ids, so the two must not be swapped.
serve(api.canOutUser, stations, (_, { org }) => ({
  list: crewOf(org.id).map(({ id: accountId, userId: id, name: accountName }) => ({
    id,
    accountId,
    accountName,
    accountPhone: users.get(id)!.phone,
  })),
}))

serve(api.submitOutUser, withCode(orderCodes.dispatch), ({ workOrderId, pictureType, workArray }, call) => {
  const order = seenOrders(call).need(workOrderId)
  // Repeated people count once and the order is kept: 7, 7, 9 becomes 7, 9, with 7 as leader.
  const workerIdList = uniq(workArray.map(({ id }) => id))
  const staff = crewOf(order.orgId).map(one => one.userId)
  const repairStatusCode = firstProgress(order.type)
  refuseUnless(workerIdList.length, '请选择派工人员')
  refuseUnless(
    workerIdList.every(id => staff.includes(id)),
    '所选人员不能派工',
  )
  // A crew can be replaced only while it is at the first progress for this type of order, so not
  // once it has set off or begun the repair.
  refuseUnless(
    pictureType === 'dispatchWorker' || order.repairStatusCode === repairStatusCode,
    '该工单当前不能改派',
  )
  // Sets the progress back to its start and adds to the dispatches instead of replacing them. The
  // last entry tells when the present crew was sent.
  step[pictureType](order, {
    leaderId: workerIdList[0],
    workerIdList,
    repairStatusCode,
    dispatches: [...order.dispatches, { workerIdList, dispatcherId: call.member.id, time: nowText() }],
  })
})

serve(
  api.updateDestination,
  withCode(orderCodes.depart),
  ({ workOrderId, longitude, latitude, address }, call) => {
    // The destination may change before and during the drive, but not after arrival.
    const order = needOrderInWork(workOrderId, call, NO_DEPART, HAVE_DEPART)
    refuseUnless(order.type === 'OUT_REPAIR', '只有外出救援可以修改目的地')
    const { depart } = order.marks
    const truckLocation = placeOf(longitude, latitude, address)
    // For a crew on its way, the distance is counted anew.
    const actualMileage = depart ? kilometresBetween(depart as Point, truckLocation) : order.actualMileage
    change(order, { truckLocation, actualMileage })
  },
)

serve(api.startOff, withCode(orderCodes.depart), (form, call) => {
  const order = needOrderInWork(form.workOrderId, call, NO_DEPART)
  const { gpsId, actualMileage } = form
  refuseUnless(actualMileage >= 0, '里程数有误')
  // A tracker may be left out, kept if the order already has it, or taken if it is free at the
  // order's station.
  refuseUnless(!gpsId || gpsId === order.gpsId || isFreeTracker(order.orgId, gpsId), '该GPS当前不可用')
  change(order, {
    ...withMark(order, 'depart', departure(form)),
    repairStatusCode: HAVE_DEPART,
    gpsId,
    actualMileage,
  })
})

serve(api.arriveOff, withCode(orderCodes.arrive), (form, call) => {
  const order = needOrderInWork(form.workOrderId, call, HAVE_DEPART)
  change(order, { ...withMark(order, 'arrive', arrival(form)), repairStatusCode: HAVE_ARRIVE })
  return true as const
})

serve(api.checkOrderInfo, homeStations, ({ workOrderId }, call) => {
  const { id, truckVin } = seenOrders(call).need(workOrderId)
  // Open means not yet completed and not given up, here for patrols and upgrades alone.
  const isOpen = ({ type, status }: Order) =>
    ['PATROL_INSPECTION', 'TECHNOLOGY_UPGRADE'].includes(type) &&
    ['NO_DISPATCHED', 'DISPATCHED'].includes(status)
  // Lists the truck's other open patrols and upgrades within the caller's reach, without the order
  // asked about.
  return seenOrders(call)
    .all(other => other.id !== id && other.truckVin === truckVin && isOpen(other))
    .map(({ orderNo }) => ({ orderNo }))
})

serve(api.startRepair, repairers, (form, call) => {
  const order = needOrderInWork(form.workOrderId, call, HAVE_ARRIVE)
  change(order, { ...withMark(order, 'start', arrival(form)), repairStatusCode: START_REPAIR })
})

serve(api.secondaryPickupstartOff, repairers, (form, call) => {
  const order = needOrderInWork(form.workOrderId, call, START_REPAIR)
  // The progress stays at `START_REPAIR` during the trip, so the marks alone tell whether a trip
  // has begun or ended. As `pickupStart` is never removed here, there is one trip per order.
  refuseUnless(order.type === 'OUT_REPAIR' && !order.marks.pickupStart, '该工单不能二次取件')
  refuseUnless(form.remark.trim(), '请输入原因')
  change(order, withMark(order, 'pickupStart', { ...departure(form), reason: form.remark }))
})

serve(api.secondaryPickuparrive, repairers, (form, call) => {
  const order = needOrderInWork(form.workOrderId, call, START_REPAIR)
  refuseUnless(order.marks.pickupStart && !order.marks.pickupEnd, '该工单没有进行中的二次取件')
  change(order, withMark(order, 'pickupEnd', arrival(form)))
})

serve(api.updateOutRepairMiles, factoryService, ({ workOrderId, actualMileage }, call) => {
  const order = seenOrders(call).need(workOrderId)
  // Asks how the order was worked rather than for its present type.
  refuseUnless(workedAs(order) === 'OUT_REPAIR', '只有外出救援有服务里程')
  refuseUnless(actualMileage >= 0, '服务里程数不能小于0')
  change(order, { actualMileage })
})

serve(api.updateServiceOrderVin, homeStations, ({ workOrderId, truckVin }, call) => {
  const order = seenOrders(call).need(workOrderId)
  const truck = truckWithVin(truckVin)
  refuseUnless(takesVin(order), '工单已结束，不能修改车架号')
  refuseUnless(truck, '未查询到该车架号的车辆')
  // The coupon is released only for a different truck, and before the order gets the new VIN.
  // Entering the same VIN again keeps it.
  if (truck.vin !== order.truckVin) releaseCoupon(order)
  change(order, { truckVin: truck.vin })
  return true as const
})
