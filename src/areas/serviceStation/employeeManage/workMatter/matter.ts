import dayjs from 'dayjs'
import { sortBy } from 'es-toolkit'
import { ref } from 'vue'
import { takesClocks, type ScSignUpResponse, type SignUpType } from '@/api/clockIn'
import { getParentDictionary, stationSource } from '@/api/dictionary'
import {
  getClockConfig,
  getOrderList,
  initCalendar,
  type CalendarDayRecord,
  type MonthCalendarDay,
} from '@/api/serviceStation/employeeManage'
import { useRecord } from '@/kit/page/useRecord'
import { onShow } from '@/runtime/lifecycle'
import { useDictionaries } from '@/services/dictionaries'
import { useToday } from '@/utils/today'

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

/** Whether a shift that began the day before has gone on past midnight. */
const wentOn = (clocks: readonly ScSignUpResponse[], today: string) =>
  clocks.length > 0 && clocks.slice(1).every(({ time }) => time >= today)

/**
 * The day that is shown, and its date to choose. It begins as today, or until five in the morning as the day before if
 * that one's shift went on past midnight, and moves on by the same rule, unless it `waits` for what is being typed.
 */
export function useWorkingDay(waits: () => unknown) {
  const today = useToday()
  const date = ref(dayjs().subtract(5, 'hour').format('YYYY-MM-DD'))
  const day = useRecord(() => initCalendar({ createDate: date.value === today.value ? '' : date.value }), {
    watch: () => date.value,
    loaded: moveOn,
  })
  let present = date.value
  function moveOn(record?: CalendarDayRecord) {
    const isShown = date.value === present
    const lasts = !record || waits() || wentOn(record.scSignUpResponseList, today.value)
    if (isShown && lasts && takesClocks(present, Date.now())) return
    present = today.value
    if (isShown) date.value = present
  }
  onShow(() => moveOn())
  return { date, day }
}

export const isShortDay = ({ vacationFlag, shrVocationString, workDurationString }: MonthCalendarDay) =>
  vacationFlag !== 1 && !(Number(shrVocationString) > 0) && Number(workDurationString ?? 0) < 8

/** 1 starts the day, 2 ends it. Before five in the morning no day starts: 0. */
export function dayClockType(clocksMade: number, time: number) {
  if (clocksMade) return 2
  return dayjs(time).hour() >= 5 ? 1 : 0
}

const periods: Partial<Record<string, string[]>> = {
  MORNING: ['08', '12'],
  AFTERNOON: ['14', '18'],
  ALL_DAY: ['08', '18'],
}

/** The plan times of a leave on a day, or today. */
export function timesOfLeave(period: string, date?: string) {
  const [planStartTime = '', planEndTime = ''] =
    periods[period]?.map(hour => dayjs(date).format(`YYYY-MM-DD ${hour}:00:00`)) ?? []
  return { planStartTime, planEndTime }
}

/** What a visit has found out. */
export const findings = [
  ['客户抱怨', 'customerComplaints'],
  ['客户建议', 'customerSuggestion'],
  ['竞品对标', 'competitorBenchmarking'],
  ['购车需求', 'truckPurchaseDemand'],
] as const

export const voiceNote = '说明：本次拜访客户声音已录入，请在“客户声音”模块中进行查看'
