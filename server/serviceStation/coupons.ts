import { randomInt } from 'node:crypto'
import { homeStations, signedIn } from '@/api/audience'
import {
  activeOrderSendMsg,
  couponStatus,
  getCouponMaterialList,
  getVinCouponByVin,
  type CouponIssue,
} from '@/api/serviceStation/activeOrder'
import type { OrderCoupon } from '@/api/serviceStation/serviceOrder'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { sendText } from '@server/core/outbox'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { demoOrderId, demoStations } from './serviceOrder/cast'
import { seenOrders, serviceOrders } from './serviceOrder'
import { materials } from './catalogue'
import type { Order } from './serviceOrder/kinds'

stationDictionaries.add({ coupon_vehicle_type: { TRACTOR: '牵引车', DUMPER: '自卸车', MIXER: '搅拌车' } })

export const couponPackages = collection<{
  couponName: string
  cents: number
  parts: [materialId: number, quantity: number][]
}>('couponPackages', () => [
  {
    id: 1,
    couponName: '基础保养套餐',
    cents: 29_900,
    parts: [
      [1, 1],
      [2, 1],
    ],
  },
  {
    id: 2,
    couponName: '深度保养套餐',
    cents: 79_900,
    parts: [
      [1, 1],
      [2, 1],
      [4, 1],
      [7, 2],
    ],
  },
])

/**
 * A coupon. `workOrderId` is the service order that holds it, and `linkNo` the number of the one that has used it up.
 */
export type Coupon = Omit<CouponIssue, 'id' | 'statusStr'> & {
  couponConfigId: number
  workOrderId?: number
  couponOrderId?: number
  /** True until the coupon is paid. No service order can use it before. */
  isUnpaid?: boolean
}

export const coupons = collection<Coupon>('coupons', () =>
  demoStations.flatMap(orgId => {
    const { id, truckVin } = serviceOrders.get(demoOrderId('maintenance', orgId))!
    return [1, 1, 2].map((couponConfigId, index) => ({
      couponConfigId,
      issueCode: `DB${orgId}${String(index + 1).padStart(6, '0')}`,
      status: couponStatus.bound,
      refVin: truckVin,
      vehicleType: 'TRACTOR',
      workOrderId: index ? undefined : id,
    }))
  }),
)

/** The coupons that a maintenance can use. */
export const couponsFor = ({ id, type, truckVin }: Stored<Order>) =>
  coupons
    .where('refVin', truckVin)
    .filter(
      one => type === 'IN_MAINTENANCE' && !one.isUnpaid && !one.linkNo && (one.workOrderId ?? id) === id,
    )

export function couponOf(order: Stored<Order>): OrderCoupon | undefined {
  const coupon = coupons.where('workOrderId', order.id).at(0)
  if (!coupon) return
  const { id, issueCode, couponConfigId, vehicleType = '' } = coupon
  const { couponName } = couponPackages.get(couponConfigId)!
  return { couponIssueId: id, issueCode, couponConfigId, couponName, vehicleType }
}

/** The parts that the order's coupon pays, with their quantities. */
export const coveredParts = ({ id }: Stored<Order>) =>
  couponPackages.get(coupons.where('workOrderId', id).at(0)?.couponConfigId)?.parts ?? []

/** Frees an order's coupon for other orders of the truck. */
export function releaseCoupon(order: Stored<Order>) {
  for (const { id } of coupons.where('workOrderId', order.id)) coupons.update(id, { workOrderId: undefined })
}

/** Uses up the chosen coupon, if any, and frees another one that the order held. */
export function spendCoupon(order: Stored<Order>, issueId?: number, vehicleType?: string) {
  const usable = couponsFor(order)
  releaseCoupon(order)
  if (!issueId) return
  refuseUnless(
    usable.some(one => one.id === issueId),
    '该优惠券不可用',
  )
  refuseUnless(stationDictionaries.entryOf('coupon_vehicle_type', vehicleType), '请选择型号')
  coupons.update(issueId, { workOrderId: order.id, linkNo: order.orderNo })
}

serve(getVinCouponByVin, homeStations, ({ workOrderId }, call) => {
  const usable = couponsFor(seenOrders(call).need(workOrderId))
  return couponPackages
    .all()
    .map(({ id, couponName }) => ({
      couponConfigId: id,
      couponName,
      issueList: usable
        .filter(one => one.couponConfigId === id)
        .map(one => ({ ...one, statusStr: '已绑定' })),
    }))
    .filter(({ issueList }) => issueList.length)
})

serve(getCouponMaterialList, signedIn, ({ issueId }) => {
  const covered = couponPackages.get(coupons.get(issueId)?.couponConfigId)
  refuseUnless(covered, '优惠券不存在')
  return covered.parts.map(([id, quantity]) => {
    const { materialNo, materialName } = materials.get(id)!
    return { materialNo, materialName, quantity }
  })
})

// Tells the customer that his coupon is being used. No operation takes the code.
serve(activeOrderSendMsg, homeStations, ({ phone }) => {
  refuseUnless(/^1[3-9]\d{9}$/.test(phone), '手机号格式不正确')
  sendText(phone, `【Korvel】您正在使用保养优惠券，验证码 ${randomInt(100_000, 1_000_000)}。`)
})
