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

/** By the `type` of a change. */
export const changedPrices = {
  1: 'personOffer',
  2: 'personLowPrice',
  3: 'companyOffer',
  4: 'companyLowPrice',
} as const
export type PriceType = keyof typeof changedPrices

export const modifyOffer = post<{ id?: number; offer: number; type: PriceType }, { message?: string } | void>(
  `${base}/modifyOffer`,
)
