/*
 * Builds what the pages show of service orders, and of a truck, from the stored records. A list
 * row joins an order with its truck, payment and coupon; the detail extends that row with the
 * station, the places and readable texts; the sections add dispatches, coupon and photos. The
 * order handlers read through `seenOrders(call)`, so what a caller can reach is decided there and
 * not here. Nothing in this code writes to an order.
 */
import { pick } from 'es-toolkit'
import { homeStations, maker, signedIn } from '@/api/audience'
import { busiTypes } from '@/api/serviceStation/payment'
import * as api from '@/api/serviceStation/serviceOrder'
import type { Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { organisations, users } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { commentOn } from '@server/stations/reviews'
import { siteOf, stations } from '@server/stations/stations'
import { plateOf, truckWithVin } from '@server/trucks/trucks'
import { couponOf, couponsFor } from '../coupons'
import { paymentOf } from '../payment'
import { deliveryOf, seenOrders, truckPlaceOf } from '.'
import { abnormalFinishOf, mayGiveUp } from './abnormalFinish'
import { shownAsStored, type Order } from './kinds'
import { photoKindName } from './photoKinds'
import { trackersOf } from './trips'

/**
 * Takes the caller too, because `canAbnormalFinish` depends on who asks as well as on the order.
 * The time of arrival falls back to the start of the repair, for an order that has no mark of an
 * arrival. Without a payment or a coupon their fields are undefined, and only `paymentIsShow`
 * becomes a plain false. The order's organisation must exist.
 */
function rowOf(order: Stored<Order>, call: Call) {
  const payment = paymentOf(busiTypes.costs, order.id)
  const coupon = couponOf(order)
  return {
    ...pick(order, ['id', ...shownAsStored]),
    plate: plateOf(order.truckVin),
    faultDescription: order.techDesc,
    extCode3: truckWithVin(order.truckVin)?.modelName,
    truckLocationAddress: truckPlaceOf(order).address,
    workerArriveTime: (order.marks.arrive ?? order.marks.start)?.time,
    franchiseeName: organisations.get(order.orgId)!.name,
    maintenanceCouponDto: coupon,
    couponIssueId: coupon?.couponIssueId,
    takeTimeStart: order.marks.pickupStart?.time,
    takeTimeEnd: order.marks.pickupEnd?.time,
    canAbnormalFinish: api.isWithCrew(order) && mayGiveUp(order, call),
    paymentIsShow: Boolean(payment),
    paymentStatus: payment?.status,
    paymentOrderId: payment?.id,
  } satisfies api.ServiceOrder
}

/**
 * The row is spread first, so a field that is named again below it wins. Both the station and its
 * organisation must exist for the order's `orgId`. The tracker's name is looked up in the list of
 * the order's own station, and stays undefined if the order has no tracker.
 */
function infoOf(order: Stored<Order>, call: Call): api.OrderInfo {
  const { marks } = order
  const truckLocation = truckPlaceOf(order)
  const { textOf } = stationDictionaries
  const station = stations.get(order.orgId)!
  const home = siteOf(station)
  return {
    ...rowOf(order, call),
    serviceStationName: station.name,
    serviceStationAddress: station.address,
    serviceStationLongitude: home.longitude,
    serviceStationLatitude: home.latitude,
    truckLocationAddress: truckLocation.address,
    truckLocationLongitude: truckLocation.longitude,
    truckLocationLatitude: truckLocation.latitude,
    truckModelName: truckWithVin(order.truckVin)?.modelName,
    truckDeliveryDate: deliveryOf(order),
    gpsName: trackersOf(order.orgId).find(one => one.id === order.gpsId)?.userName,
    workerDepartAddress: marks.depart?.address,
    workerDepartLongitude: marks.depart?.longitude,
    workerDepartLatitude: marks.depart?.latitude,
    couponFlag: couponsFor(order).length > 0,
    customerComment: commentOn(order.id),
    faultPartName: textOf('fault_part_second_level', order.faultPartSecondLevel),
    abnormalReason: textOf('work_order_abnormal_reason', order.abnormalOption),
  }
}

/**
 * Only the last dispatch counts, so the status follows from the position: of three dispatches the
 * first two are CANCELED and the third is DISPATCHED. The photos are stored with their code alone
 * and get their label here.
 */
const sectionsOf = (order: Stored<Order>): api.OrderSections => ({
  dispatchItems: order.dispatches.map(({ workerIdList, time }, index) => ({
    workerNames: workerIdList.map(id => users.get(id)!.name).join('、'),
    dispatchTime: time,
    status: index === order.dispatches.length - 1 ? 'DISPATCHED' : 'CANCELED',
  })),
  couponInfo: couponOf(order),
  repairPhotos: {
    showBusiAttachDTOList: order.photos.map(group => ({
      ...group,
      attachName: photoKindName(group.attachCode),
    })),
  },
})

/**
 * A filter that isn't given lets all orders pass. The type is compared with `copyType` where there
 * is one, so an order with a `copyType` is found under that and no longer under its own `type`.
 */
function list({ orderNo, type, statusList, ifSearchMine, ...page }: api.ServiceOrderQuery, call: Call) {
  const found = seenOrders(call).all(
    order =>
      finds(orderNo, order.orderNo, plateOf(order.truckVin), order.truckVin) &&
      (!type || (order.copyType ?? order.type) === type) &&
      (!statusList || statusList.includes(order.status)) &&
      (!ifSearchMine || order.workerIdList.includes(call.user.id)),
  )
  return pageOf(found.sort(latestBy('submitTime')), page, order => rowOf(order, call))
}
serve(api.orderListShop, signedIn, list)
// Both audiences share one function; they differ in who may call it and in what `seenOrders` gives
// them.
serve(api.orderListFactory, maker, list)

serve(api.rescueDetail, homeStations, ({ id }, call) => infoOf(seenOrders(call).need(id), call))
// The station's detail is flat, with the sections beside the order's own fields.
serve(api.getOrderShopDetail, signedIn, ({ id }, call) => {
  const order = seenOrders(call).need(id)
  return { ...infoOf(order, call), ...sectionsOf(order) }
})
// The maker's detail nests the same fields under `baseInfo` and adds the id of the request to give
// up, if there is one.
serve(api.getOrderDetail, maker, ({ id }, call) => {
  const order = seenOrders(call).need(id)
  return {
    baseInfo: infoOf(order, call),
    abnormalAuditId: abnormalFinishOf(order)?.id,
    ...sectionsOf(order),
  }
})

serve(api.getTruckInfo, signedIn, ({ truckVin }) => {
  const truck = truckWithVin(truckVin)
  // Has to come before the truck's fields are read, as an unknown VIN finds no truck.
  refuseUnless(truck, '未查询到该车辆的配置信息')
  // Tractors and all other trucks differ in motor power, power take-off, retarder and axle ratio.
  const isTractor = truck.vehicleType === '牵引车'
  // Model, fuel, vehicle type and production date come from the truck; most of the rest is the
  // same for all. The battery's capacity is read from the model name: one that contains 400kWh
  // gives 400, one without such a part gives 100.
  return {
    goodsName: `Korvel ${truck.modelName}`,
    productCode: truck.modelCode,
    productName: `${truck.fuelType}${truck.vehicleType}`,
    modelName: truck.modelName,
    electricMotorModel: 'TZ400XS-K2',
    electricMotorPower: isTractor ? '270' : '250',
    batteryBrand: '岚川动力',
    batteryCapacity: /(\d+)kWh/.exec(truck.modelName)?.[1] ?? '100',
    transmissionBrand: '北岭传动',
    transmissionModel: 'BL4E240',
    transmissionType: 'AMT',
    powerTakeOff: isTractor ? '无' : 'QH70',
    hydraulicRetarder: isTractor ? '有' : '无',
    frontAxleModel: 'KF075',
    rearAxleModel: 'KR160',
    rearAxleSpeedRatio: isTractor ? '5.26' : '5.92',
    characterList: [
      { characterName: '生产日期', characterValueName: truck.producedOn },
      { characterName: '轮胎规格', characterValueName: '12R22.5' },
    ],
  }
})
