import { post, type Paging } from '@/api/operation'

export const bonusStatusNames = { 10: '已兑现', 20: '次月兑现', 30: '未回款', 40: '待确认' }

/** In yuan. */
export interface BonusStatistics {
  waitConfirmAmount?: number
  nextMonthBonus?: number
  totalPaidBonus?: number
  currMonthSale?: number
  currMonthCustomerBack?: number
  otherMonthSale?: number
  otherMonthCustomerBack?: number
}

/** What a station earns on one sale of parts. */
export interface BonusRecord {
  id: number
  orderNo: string
  bonusStatusStr: string
  busiTypeName: string
  orderAmount: number
  bonusAmount: number
  payMonth?: string
  customerPayMonth?: string
}

/** The months as "YYYYMM". */
export const getPartBonusStatistics = post<
  { commitMonthStart: string; commitMonthEnd: string },
  BonusStatistics | undefined
>('api/4s/app/v1/getPartBonusStatistics')
export const getPartBonusList = post<
  { dsQueryType?: number | '' } & Paging,
  { list: BonusRecord[]; total: number }
>('api/4s/app/v1/getPartBonusList')
