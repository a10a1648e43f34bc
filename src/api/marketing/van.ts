import { allOf, anyOf, factory, withRole } from '@/api/audience'
import { deliveryStaff } from '@/api/marketing/deliveryOperation'
import { dealers } from '@/api/marketing/scanVerification'
import { get, post, type Page, type Paging } from '@/api/operation'
import type { Check } from '@/utils/checks'

// Dealers apply for trucks whose bodies another company builds. The factory checks the application, then the photos.

/** An application's `flowOneStatus`: what it waits for. */
export const bodyStatuses = {
  /** Rejected: the dealer applies again. */
  returned: 0,
  review: 1,
  production: 2,
  photos: 3,
  photoReview: 4,
  photoRecheck: 5,
  collection: 6,
  collected: 7,
}

export const bodyReviewers = anyOf(deliveryStaff, allOf(factory, withRole('销售助理')))
export const bodyPeople = anyOf(dealers, bodyReviewers)

/** The photos that get a verdict. */
export const truckPhotos = {
  rightRearDegrees: '右后45度',
  leftRearDegrees: '左后45度',
  vinPhoto: '车架号',
  truckNameplate: '整车铭牌',
  containerRightVin: '货箱右侧VIN',
  containerLeftVin: '货箱左侧VIN',
  splashPreventionRear: '后防飞溅装置',
  ceilingWeldingDetails: '顶棚焊接细节',
  others: '其他',
}
export type TruckPhoto = keyof typeof truckPhotos
export const truckPhotoFields = Object.keys(truckPhotos) as TruckPhoto[]
export const verdictOf = (photo: TruckPhoto) => `${photo}Status` as const

export const photoNames = {
  loadLetter: '上装函',
  ...truckPhotos,
  marketingReviewPhoto: '营销审核照片',
  qualityReviewPhoto: '质量审核照片',
}
export type PhotoField = keyof typeof photoNames

/** 1: passed. Any other number: not passed. */
export type Verdicts = Partial<Record<`${TruckPhoto}Status`, number>>

export interface QualityApply extends Partial<Record<PhotoField, string>>, Verdicts {
  id?: number
  flowOneStatus?: number
  /** The approvals of the application, and of its photos. */
  flowOneId?: number
  flowTwoId?: number
  orgName?: string
  createTime?: string
  source?: number
  /** @extra Why it has come back to the dealer, above the application. */
  rejectedReason?: string
  vin?: string
  month?: string
  containerProductionLocation?: string
  factoryName?: string
  telephone?: string
  /** The ids of dictionary entries. */
  type?: string
  height?: string
  auditorUserId?: string
  auditorOrgId?: string
}

const required = {
  vin: '请输入车辆VIN码',
  month: '请输入车辆铭牌月份',
  containerProductionLocation: '请输入货箱生产地点',
  factoryName: '请输入货箱厂名称',
  telephone: '请输入货箱联系方式',
  type: '请选择上装类型',
}

export const applicationChecks = (application: QualityApply) =>
  Object.entries(required).map(([field, message]): Check => [
    !application[field as keyof typeof required]?.trim(),
    message,
  ])

/** The kinds of log: of the application, and of its photos. */
export const bodyLogs = { application: '25', photos: '24' }

const base = 'api/dms/app/v1/quality/apply'
/** A dealer gets the applications of his company, a reviewer all. @open who may act in which `flowOneStatus` */
export const applyList = get<Paging & { flowOneStatus?: number | '' }, Page<QualityApply>>(`${base}/page`)
export const getApplyDetails = get<{ id: string | number }, QualityApply>(`${base}/{id}`)
/** @open which values of an entry in `truck_load_auditor` are the `auditorUserId` and the `auditorOrgId` */
export const postApply = post<QualityApply>(`${base}/add-truck-load-apply`)
/** @open which values of an entry in `truck_load_auditor` are the `auditorUserId` and the `auditorOrgId` */
export const resubmit = post<QualityApply>(`${base}/resubmit-truck-load-apply`)
export const subPhoto = post<QualityApply>(`${base}/add-truck-photo-apply`)
/** Sends the photos again, after a review. */
export const skipPhoto = post<QualityApply>(`${base}/skip-truck-photo-apply`)
/** A reviewer sends the photos back to the dealer, with his verdicts. */
export const rejectPhoto = post<
  QualityApply & {
    /** @extra For the log. */
    remark?: string
  }
>(`${base}/reject-truck-photo-apply`)
