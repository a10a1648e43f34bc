/*
 * Puts text on the clipboard and tells the user by toast how that went, and lays out a trip
 * summary as lines fit for such copying.
 */
import type { TripSummary } from '@/api/tripSummary'
import { writeClipboard } from '@/device/clipboard'
import { toast } from '@/runtime/feedback'

/**
 * A refused clipboard ends in a toast, not in a rejection, so callers cannot tell the outcome from
 * the promise.
 */
export async function copy(text: string) {
  try {
    await writeClipboard(text)
    toast('复制成功')
  } catch {
    toast('复制失败')
  }
}

/** A summary as people send it on. */
export const textOf = ({ submitDate, signInTime, signOutTime, workScheduleList, aiSummary }: TripSummary) =>
  [
    `${submitDate} 工作总结`,
    '',
    `签到签退：${signInTime ?? ''}~${signOutTime ?? ''}`,
    '',
    '工作历程：',
    ...workScheduleList.map(({ matterTypeName, signInfo }) => `【${matterTypeName}】${signInfo}`),
    '',
    '工作总结：',
    `${aiSummary}\n`,
  ].join('\n')
