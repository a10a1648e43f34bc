import { get, post, type Page, type Paging } from '@/api/operation'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'

/** A home that a salesman rents for himself. */
export interface RentalRecord {
  id: number
  /** 1 while it is in effect. */
  isActive: number
  fullAddress: string
  startTimeFormat: string
  endTimeFormat: string
  remainingDays: number
  createTimeFormat: string
  /** The voucher photos: a list of {`url`, `fileName`} as JSON text. */
  attachmentUrl: string
}

export interface NewRental {
  province: string
  provinceName: string
  city: string
  cityName: string
  area: string
  areaName: string
  address: string
  /** In GCJ-02, where the place comes from the map. */
  longitude?: number
  latitude?: number
  startTime: string
  endTime: string
  attachments: { url: string; fileName?: string }[]
}

export const mostVouchers = 3

/** What the form and the server refuse alike. */
export const rentalChecks = (rental: NewRental): Check[] => [
  [!rental.province, '请选择省市区'],
  [isEmpty(rental.address), '请输入详细地址'],
  [!rental.startTime, '请选择开始时间'],
  [!rental.endTime, '请选择到期时间'],
  [rental.endTime < rental.startTime, '到期时间不能早于开始时间', '到期时间'],
  [!rental.attachments.length, '请上传照片照片'],
]

export const getRentHouseList = get<Paging, Page<RentalRecord>>('api/customer/app/v1/rental/list')
/** @open the parameters */
export const addRentHouse = post<NewRental>('api/customer/app/v1/rental/add')
