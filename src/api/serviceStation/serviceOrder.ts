import { post } from '@/api/operation'

/** One job of a service station for one truck. */
export interface ServiceOrder {
  id: number
  orderNo: string
  contactMan: string
  plate: string
  submitTime: string
  techDesc: string
}

export interface ServiceOrderQuery {
  pageNum: number
  pageSize: number
}

/** What the user's own station has to do. */
export const orderListShop = post<ServiceOrderQuery, { list: ServiceOrder[]; total: number }>(
  'api/4s/app/v1/orderListShop',
)
/** What all stations have to do, for the maker's people. */
export const orderListFactory = post<ServiceOrderQuery, { list: ServiceOrder[]; total: number }>(
  'api/4s/app/v1/orderListFactory',
)
