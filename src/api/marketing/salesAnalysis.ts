import { post, type Paging } from '@/api/operation'

const root = 'api/customer/app/v1'

/** The columns of a breakdown by its `detailType`: by purchase, by scene, by the customer's grade. */
export const breakdownHeads = {
  '1': ['新购', '复购', '反转'],
  '2': ['钢铁', '矿山', '电化', '砂石水泥', '港口', '其他'],
  '3': ['钻', '金', '银', '普通', '个人'],
}
export type DetailType = keyof typeof breakdownHeads

/** In trucks. The scenes are those of `breakdownHeads`. */
export type SalesStatistics = Partial<
  Record<'todaySale' | 'monthSign' | 'monthSale' | 'yearSale' | 'totalSale' | `scene${number}Num`, number>
>

/** The types are the grades of `breakdownHeads`. */
export type CustomerStatistics = Partial<
  Record<`${'total' | 'new' | 'sale' | 'noSale' | 'big' | `type${number}`}Customer`, number>
>

export interface BreakdownRow {
  rowId: number
  rowName: string
  saleList: { columnValue: number }[]
}

export interface TrendRow {
  /** A day or a month. */
  date: string
  /** The kind of customer: "a", "v" or "p". */
  type: string
  saleNum: number
}

/** Regions and scenes are joined by commas. The scene "0" is all of them. */
export interface AnalysisFilter {
  queryDate: string
  sceneType: string
  companyId?: number
  deptId?: string
}

export const salesCompanyAll = post<Paging, { list?: { deptId: number; name: string }[] }>(
  `${root}/salesCompanyAll`,
)
/** The scenes are counted for the day ("1"), its month ("2") or its year ("3"). */
export const querySaleAnalysisStatistic = post<
  { queryDate: string; statisticType: '1' | '2' | '3' },
  SalesStatistics
>(`${root}/querySaleAnalysisStatistic`)
export const querySaleAnalysisCustomer = post<AnalysisFilter, CustomerStatistics>(
  `${root}/querySaleAnalysisCustomer`,
)
/** Of the year so far: by branch, or by the regions of one. */
export const querySaleAnalysisDetail = post<
  { queryDate: string; detailType: '1' | '2' | '3'; companyId?: number },
  BreakdownRow[]
>(`${root}/querySaleAnalysisDetail`)
/** By days ("1") or by months ("2"). */
export const querySaleAnalysisTrend = post<
  AnalysisFilter & { trendType: '1' | '2'; trendStartTime?: string; trendEndTime?: string },
  TrendRow[]
>(`${root}/querySaleAnalysisTrend`)
