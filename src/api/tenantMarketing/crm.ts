import { post } from '@/api/operation'

/** What a member has done for an industrial park in a month. */
export interface MonthlyFigures {
  customerNum: number
  visitNum: number
  receptionNum: number
  signNum: number
}

/** `yearMonth` is "YYYY-MM". */
export const queryMonthlyStatistics = post<
  { yearMonth: string; creator: number | '' },
  { data?: MonthlyFigures }
>('api/tcustomer/app/v1/queryMonthlyStatistics')
