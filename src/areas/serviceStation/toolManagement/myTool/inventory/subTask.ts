import dayjs from 'dayjs'
import type { CountedLine, InventoryLine, InventorySubTask } from '@/api/toolManagement/inventory'
import type { VisitPhoto } from '@/api/uploads'
import { stored } from '@/device/storage'
import { readList, readRecord } from '@/utils/json'

/** The sub task in a page's address: a record, or the first one of a list. */
export const handedSubTask = (data?: string): Partial<InventorySubTask> =>
  readList<InventorySubTask>(data)[0] ?? readRecord(data)

export const formatDate = (time: string | undefined, format = 'YYYY-MM-DD HH:mm:ss') =>
  time ? dayjs(time).format(format) : '—'

/** A line of the form. It has photos for both results, and sends those of the chosen one. */
export function countLineOf(item: InventoryLine) {
  const isAbnormal = item.physicalStatus === '异常'
  const photos = (item.photoUrls ?? []).map((url): VisitPhoto => ({ url }))
  return {
    ...item,
    isAbnormal,
    abnormalDesc: item.abnormalDesc ?? '',
    fileList: isAbnormal ? [] : photos,
    abnormalFileList: isAbnormal ? photos : [],
  }
}
export type CountLine = ReturnType<typeof countLineOf>

export const countedOf = ({ instanceNo, toolName, isAbnormal, ...line }: CountLine): CountedLine => ({
  instanceNo,
  toolName,
  physicalStatus: isAbnormal ? '异常' : '正常',
  ...(isAbnormal && { responsibilityType: line.responsibilityType, abnormalDesc: line.abnormalDesc }),
  photoUrls: (isAbnormal ? line.abnormalFileList : line.fileList).map(({ url }) => url),
})

/** The form's lines, with the entries that the phone keeps. They are dropped when the sub task's status changes. */
export function draftOf(
  accountId: number | undefined,
  { id, status, auditFlowId, submitTime, items = [] }: InventorySubTask,
) {
  const draft = stored<{ standing: string; lines: CountLine[] }>(`toolCount_${accountId}_${id}`)
  const standing = [status, auditFlowId, submitTime].join()
  if (draft.get()?.standing !== standing) draft.remove()
  const kept = draft.get()?.lines
  return {
    lines: items.map(item => kept?.find(line => line.instanceNo === item.instanceNo) ?? countLineOf(item)),
    keep: (lines: CountLine[]) => draft.save({ standing, lines }),
    remove: draft.remove,
  }
}
