import { checkStatus, type IssueRecord, type ProblemNote } from '@/api/serviceStation/checkOrder'
import { stored } from '@/device/storage'

/** What the station picker is opened for, its `typeUrl`. */
export const pickerPurposes = { toAppoint: 1, forService: 2 }

/** What the station picker is to appoint: task codes, or an outbound check's result. */
export const submitParams = stored<
  string[] | (ProblemNote & { checkOrderNo: string; serviceMethod: number })
>('submit_params', { until: 'switchOrg' })

/**
 * What was entered into a check, on the phone. It counts in the status in which it was stored, and once the factory has
 * refused an abnormal finish, since that takes the work up again as it was.
 */
export function storedEntries<Entries>(key: string) {
  const draft = stored<{ status: number; items: Entries }>(key)
  return {
    ...draft,
    in(status: number) {
      const kept = draft.get()
      return kept && [kept.status, checkStatus.abnormalRejected].includes(status) ? kept.items : undefined
    },
  }
}

/** Those of a quality check, which the station list sends when a station is to repair. */
export const storedCheckList = (taskCode: string) => storedEntries<IssueRecord[]>(`checkOrder${taskCode}`)
