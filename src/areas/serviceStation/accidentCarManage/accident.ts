import dayjs from 'dayjs'
import { stationSource } from '@/api/dictionary'
import type { AccidentTruck } from '@/api/serviceStation/accident'
import { useDictionaries } from '@/services/dictionaries'

export const notLoaded = '获取详情失败，请稍微再试'

export const useAccidentCodes = (failure: string) =>
  useDictionaries(stationSource, ['FAULT_CAR_TYPE', 'FAULT_CAR_LEVEL', 'FAULT_CAR_PROCESS_STATUS'], failure)

/** The next stage can end a minute after the last finished one, and the first a minute after the accident. */
export function earliestFinish({
  faultTime,
  progressList,
}: Pick<AccidentTruck, 'faultTime' | 'progressList'>) {
  if (!progressList.length) return
  return dayjs(progressList.length === 1 ? faultTime : progressList.at(-1)!.finishTime).valueOf() + 60_000
}
