import { post } from '@/api/operation'

const base = 'api/customer/app/v1'

export interface CarModel {
  id: number
  carName: string
}

/** In yuan. Each level sees its own prices and those above it. */
export interface CarOffer {
  carCode: string
  carName: string
  powerType: string
  offer: number
  lowPrice?: number
  companyOffer?: number
  companyLowPrice?: number
  personOffer?: number
  personLowPrice?: number
}

export const queryCarList = post<void, CarModel[]>(`${base}/queryCarList`)
export const queryCarOffer = post<{ id: number }, CarOffer>(`${base}/queryCarOffer`)
export const queryPersonCarOffer = post<{ id: number }, CarOffer>(`${base}/queryPersonCarOffer`)
export const queryCompanyCarOffer = post<{ id: number }, CarOffer>(`${base}/queryCompanyCarOffer`)

/** 0: below the company's minimum. */
export const judgeCarOffer = post<{ id?: number; offer: number }, { offerJudge?: number }>(
  `${base}/judgeCarOffer`,
)

/** 1: the personal quotation, 2: the personal minimum, 3 and 4: those of the branch. */
export type PriceType = 1 | 2 | 3 | 4

export const modifyOffer = post<{ id?: number; offer: number; type: PriceType }, { message?: string } | void>(
  `${base}/modifyOffer`,
)
