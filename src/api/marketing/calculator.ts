import { post } from '@/api/operation'

export const listLabels = {
  saleType: '销售模式',
  productType: '产品大类',
  minimumCommission: '车型大类',
  carType: '销售机型',
  payType: '付款方式',
  clueAmount: '线索来源',
}
export type RewardList = keyof typeof listLabels

export interface RewardConfigItem {
  configId: number | string
  configName: string
  /** 1: chosen at first. */
  defaultJudge: number
  paraCode: RewardList
  /** A model's vehicle category. */
  linkConfigId?: number | string
}
export type RewardConfig = Partial<Record<RewardList, RewardConfigItem[]>>

/** The product categories with inputs of their own. */
export const products = { newTruck: '1', rental: '5' }

export interface Deal extends Partial<Record<RewardList, number | string>> {
  rent?: string
  netPrice?: string
  saleNum: number
  /** "1" is yes. */
  repeatBuy: string
  repeatCompanyBuy: string
  vCustomer: string
}

export interface Reward {
  feePolicyAmount?: number
  policyAmount?: number
  smallMinimumCommission?: number
  smallMinimumCommission2?: number
  smallZero?: number
  suggestPrice?: number
}

export const getConfig = post<void, RewardConfig>('api/customer/app/v1/getConfig')
export const getCalculation = post<Deal, Reward | undefined>('api/customer/app/v1/getCalculation', {
  neverAsks: true,
})
export const saveOpinion = post<{ opinion: string }, { data?: string }>('api/customer/app/v1/saveOpinion')
