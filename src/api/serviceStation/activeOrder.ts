import { get, post } from '@/api/operation'

/** One maintenance coupon. */
export interface CouponIssue {
  id: number
  issueCode: string
  /** 1: not yet bound to a truck. 2: bound. */
  status: number
  statusStr: string
  refVin?: string
  vehicleType?: string
  /** The number of the service order that used it. */
  linkNo?: string
}

/** A package, with those of its coupons that a truck can use. */
export interface VinCouponPackage {
  couponConfigId: number
  couponName: string
  issueList: CouponIssue[]
}

export interface CouponPart {
  materialNo: string
  materialName: string
  quantity: number
}

export const activeOrderSendMsg = post<{ phone: string; msgType: 'COUPON_NEW' }>('api/4s/v1/base/send-msg')
export const getVinCouponByVin = get<{ vin: string; workOrderId: number }, VinCouponPackage[]>(
  'api/4s/v1/app/shop/workOrder-coupon/vin-coupon',
)
export const getCouponMaterialList = get<{ issueId: number; vehicleType: string }, CouponPart[]>(
  'api/4s/v1/app/shop/workOrder-coupon/material-list',
)
