import {
  checkStatus,
  getCheckDetail,
  isUnderWay,
  type IssueRecord,
  type ProblemNote,
} from '@/api/serviceStation/checkOrder'
import { stored } from '@/device/storage'
import { handOver } from '@/kit/page/handOver'

/** The purposes of the station picker, its `typeUrl`. */
export const pickerPurposes = { toAppoint: 1, forService: 2 }

/** What the station picker hands to the chosen station: task codes, or the result of an outbound check. */
export const submitParams = handOver<
  string[] | (ProblemNote & { checkOrderNo: string; serviceMethod: number })
>('submit_params')

/** Whether a check has gone to a station for the repair already, or has its result. */
export const isHandedOver = async (taskCode: string) =>
  !isUnderWay((await getCheckDetail({ taskCode })).data!.status)

/**
 * What an examiner has entered into a check, kept on the phone until it is sent. It fills the form only while the check has
 * the status in which he entered it, and again when the factory has refused to end the check as abnormal.
 */
export function checkDraft<Items>(key: string) {
  const draft = stored<{ status: number; items: Items }>(key)
  return {
    ...draft,
    /** Returns the entries that fill the form in this status, if any. */
    itemsIn(status: number) {
      const { status: enteredIn, items } = draft.get() ?? {}
      return [enteredIn, checkStatus.abnormalRejected].includes(status) ? items : undefined
    },
  }
}

/** The draft of a quality check. The station list sends it when a station is to repair. */
export const storedCheckList = (taskCode: string) => checkDraft<IssueRecord[]>(`checkOrder${taskCode}`)
