/*
 * Plays the carriers' tracking: a truck's place follows from the hours since it left the plant,
 * and is worked out anew on each call. `journeyOf` does this for one order. One handler gathers
 * journeys for a list of VINs under a common head, the other answers for a single id. Both find
 * orders through `seenShipments`, which admits only shipped ones, and `journeyOf` counts on that
 * shipping time.
 */
import dayjs from 'dayjs'
import { range } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { signStatuses } from '@/api/marketing/deliveryOperation'
import {
  deliveryStatuses,
  deliveTypes,
  queryContractTransport,
  queryTruckTrack,
} from '@/api/marketing/shippingReceipt'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { visible } from '@server/core/records'
import { serve } from '@server/core/serve'
import { deliveryOf } from '@server/marketing/delivery/records'
import type { SaleOrder } from './kinds'
import { contractOf, readsContractOf, saleOrders } from './orders'

// Plays the carriers.

/** The road that every truck takes from the plant. */
const road: [name: string, longitude: number, latitude: number][] = [
  ['Korvel卡车工厂', 117.23, 31.82],
  ['芜合高速巢湖服务区', 117.87, 31.6],
  ['沪渝高速芜湖段', 118.43, 31.35],
  ['沪渝高速宣城服务区', 118.76, 30.94],
  ['沪渝高速广德段', 119.42, 30.88],
  ['长深高速湖州服务区', 120.02, 30.8],
  ['杭州绕城高速', 120.15, 30.35],
]
const hoursOnTheRoad = 48

/** A truck's way from the plant to its buyer, as far as it has come. */
function journeyOf(order: Stored<SaleOrder>) {
  const { id, orderNo, status, vin = '', shippedAt = '', deliveType } = order
  const { sign } = deliveryOf(vin)!
  const isThere = sign.status !== signStatuses.unsigned
  const signTime = sign.signTime || undefined
  const { contractNumber, buyer, destination } = contractOf(order)
  // A buyer may enter a time before the truck left the plant.
  const hours = Math.max(0, dayjs(signTime ?? now()).diff(shippedAt, 'hour'))
  // A truck that isn't signed for stops at the end of the road after 48 hours, but still counts as
  // being on its way.
  const share = isThere ? 1 : Math.min(hours / hoursOnTheRoad, 1)
  // Rounds down to the last point passed. After 20 hours, 20 / 48 of the six stretches is 2.5, so
  // the truck is at index 2.
  const reached = Math.floor(share * (road.length - 1))
  const [lastLocation, lastLongitude, lastLatitude] = road[reached]
  // A truck that its buyer fetches has no location and an empty track.
  const isTracked = deliveType === deliveTypes.delivered
  // Whole days and the hours left over make the duration: 50 hours read 2天2小时.
  return {
    id,
    truckVin: vin,
    orderNo,
    orderStatusName: status,
    contractNumber,
    buyer,
    destination,
    deliveryStatus: isThere ? deliveryStatuses.arrived : deliveryStatuses.onTheRoad,
    deliveryStatusName: isThere ? '已送达' : '运输中',
    deliveryWayName: isTracked ? '板车配送' : '客户自提',
    signTime,
    deliveryDuration: `${Math.floor(hours / 24)}天${hours % 24}小时`,
    actPlanDeliverDate: shippedAt,
    ...(isTracked && {
      lastLocation,
      lastLongitude,
      lastLatitude,
      lastLocationTime: dayjs(signTime ?? now()).format('YYYY-MM-DD HH:00'),
    }),
    track: range(isTracked ? reached + 1 : 0).map(nth => ({
      longitude: road[nth][1],
      latitude: road[nth][2],
    })),
  }
}

const seenShipments = visible(
  saleOrders,
  '发运车辆',
  (order, call) => Boolean(order.shippedAt) && readsContractOf(order, call),
)

serve(queryContractTransport, salesForce, ({ list: vins }, call) => {
  const list = vins.split(',').map(vin => journeyOf(seenShipments(call).need(order => order.vin === vin)))
  // The head is taken from the first truck asked for, so the VINs are expected to belong to one
  // contract.
  const [{ contractNumber, buyer, actPlanDeliverDate }] = list
  return {
    data: { contractNumber, buyer, actPlanDeliverDateStr: actPlanDeliverDate, num: list.length, list },
  }
})

serve(queryTruckTrack, salesForce, ({ id }, call) => journeyOf(seenShipments(call).need(id)))
