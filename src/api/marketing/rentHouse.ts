import { get, post, type Paging } from '@/api/operation'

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
export function complaintAbout({ province, address, startTime, endTime, attachments }: NewRental) {
  if (!province) return '请选择省市区'
  if (!address.trim()) return '请输入详细地址'
  if (!startTime) return '请选择开始时间'
  if (!endTime) return '请选择到期时间'
  if (endTime < startTime) return '到期时间不能早于开始时间'
  if (!attachments.length) return '请上传照片照片'
}

export const getRentHouseList = get<Paging, { list: RentalRecord[]; total: number }>(
  'api/customer/app/v1/rental/list',
)
export const addRentHouse = post<NewRental>('api/customer/app/v1/rental/add')
