import dayjs from 'dayjs'
import { sortBy } from 'es-toolkit'
import type { SignUpType } from '@/api/clockIn'
import { getParentDictionary, stationSource } from '@/api/dictionary'
import { getClockConfig, getOrderList, type MonthCalendarDay } from '@/api/serviceStation/employeeManage'
import { useRecord } from '@/kit/page/useRecord'
import { useDictionaries } from '@/services/dictionaries'

export const dictionaryFailure = '获取字典码时出错'

export const useMatterDictionaries = () =>
  useDictionaries(
    stationSource,
    ['WORK_MATTER_TYPE', 'VISIT_METHODS', 'schedule_complete', 'schedule_fleet_role'],
    dictionaryFailure,
  )

export const useSubTypes = (type: () => string) =>
  useRecord(() => (type() ? getParentDictionary({ dicCode: type(), dicType: 'WORK_MATTER_TYPE' }) : []), {
    failed: dictionaryFailure,
    watch: type,
  })

/** The customers, warehouses or work orders of a type, as entries to choose from. Without a query there are none. */
export const useReferences = (query: () => Parameters<typeof getOrderList>[0] | undefined) =>
  useRecord(
    async () => {
      const asked = query()
      const rows = asked ? await getOrderList(asked) : []
      return rows.map(row => ({ ...row, dicCode: row.attribute1, dicValue: row.attribute1 }))
    },
    { failed: dictionaryFailure, watch: () => JSON.stringify(query()) },
  )

export const loadSteps = async (signUpType: SignUpType) =>
  sortBy(await getClockConfig({ signUpType }), ['sortNum'])

export const isShortDay = ({ vacationFlag, shrVocationString, workDurationString }: MonthCalendarDay) =>
  vacationFlag !== 1 && !(Number(shrVocationString) > 0) && Number(workDurationString ?? 0) < 8

/** The type of the day's next clock-in: 1 starts the day, and 2 ends it. 0 is none: no day starts before five. */
export function dayClockType(clocksMade: number, time: number) {
  if (clocksMade) return 2
  return dayjs(time).hour() >= 5 ? 1 : 0
}

const periods: Partial<Record<string, string[]>> = {
  MORNING: ['08', '12'],
  AFTERNOON: ['14', '18'],
  ALL_DAY: ['08', '18'],
}

/** The planned times of a leave. Without a date, the leave is today. */
export function timesOfLeave(period: string, date?: string) {
  const [planStartTime = '', planEndTime = ''] =
    periods[period]?.map(hour => dayjs(date).format(`YYYY-MM-DD ${hour}:00:00`)) ?? []
  return { planStartTime, planEndTime }
}

/** The findings of a visit. */
export const findings = [
  ['客户抱怨', 'customerComplaints'],
  ['客户建议', 'customerSuggestion'],
  ['竞品对标', 'competitorBenchmarking'],
  ['购车需求', 'truckPurchaseDemand'],
] as const

export const voiceNote = '说明：本次拜访客户声音已录入，请在“客户声音”模块中进行查看'
