import { get } from '@/api/operation'

type Counts = Record<'total' | 'inCheck' | 'unCheck' | 'unQualified', number>

/** A day's inspections of trucks that had sent a warning. */
export interface WarnStatistics extends Partial<Counts> {
  /** How many of the checked trucks really had a fault. */
  successRate?: string
  /** By kind of warning. */
  warnSubTypeList: (Counts & { dataDesc: string; qualified: number })[]
  /** By branch. */
  regionList: (Counts & { dataDesc: string; completeRate: string })[]
}

export const getWarnStatisticsData = get<{ currDate: string }, WarnStatistics>(
  'api/4s/v1/app/truck/market/storage/task/warn-statistics-data',
)
