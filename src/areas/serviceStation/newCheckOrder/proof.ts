import { pick } from 'es-toolkit'
import {
  checkStatus,
  proofStatuses,
  purposes,
  type CheckTaskDetail,
  type CheckUsage,
  type IssueRecord,
} from '@/api/serviceStation/checkOrder'
import type { Finding } from '@/api/serviceStation/checkRules'
import { storedItems } from '@/areas/serviceStation/components/checkHandover'

export type DetailKind = 'outbound' | 'preDelivery'

const { dispatched, abnormalRejected, repairDispatched } = checkStatus
const keepsEntriesIn: Record<DetailKind, number[]> = {
  outbound: proofStatuses,
  preDelivery: [dispatched, abnormalRejected, repairDispatched],
}
const lists = { issueRecords: 'inventoryList', otherRecords: 'otherRecords' }
const listsOf = (task: CheckTaskDetail) =>
  (['issueRecords', 'otherRecords'] as const).map(list => ({
    list,
    draft: storedItems(lists[list] + task.id),
  }))

/** The task as it is worked on: with the entries that the phone has kept, and unjudged items as qualified. */
export function withEntries(task: CheckTaskDetail, kind: DetailKind) {
  const [issueRecords, otherRecords] = listsOf(task).map(({ list, draft }): Finding[] =>
    ((keepsEntriesIn[kind].includes(task.status) && draft.in(task.status)) || task[list] || []).map(item => ({
      ...item,
      qualified: item.qualified ?? 1,
      issuePhotos: item.issuePhotos ?? [],
      dealPhotos: item.dealPhotos ?? [],
      issueVideos: item.issueVideos ?? [],
      uploading: { issuePhotos: 0, dealPhotos: 0 },
    })),
  )
  return { ...task, issueRecords, otherRecords }
}

/** Keeps the lists that have photos, and forgets the others. */
export function saveData(task: CheckTaskDetail, kind: DetailKind) {
  if (!keepsEntriesIn[kind].includes(task.status)) return
  for (const { list, draft } of listsOf(task)) {
    const items = task[list]
    draft.set(
      items.some(one => one.issuePhotos.length || one.dealPhotos.length)
        ? { status: task.status, items }
        : undefined,
    )
  }
}

export const clearEntries = (task: CheckTaskDetail) => listsOf(task).forEach(({ draft }) => draft.remove())

/** What was entered about a defect doesn't go out with a qualified item. */
export const sentItem = (item: IssueRecord): IssueRecord => ({
  ...pick(item, [
    'id',
    'checkItemId',
    'checkName',
    'problemPart',
    'qualified',
    'repairApprovalStatus',
    'repairRejectedReason',
    'issuePhotos',
  ]),
  issueVideos: item.issueVideos ?? [],
  ...(item.qualified === 1
    ? { problemDesc: '', repairDesc: '', isHandle: '', dealPhotos: [] }
    : pick(item, ['problemDesc', 'repairDesc', 'isHandle', 'dealPhotos'])),
})

/** The materials and costs of a task, as the form edits them. */
export function usageOf({
  checkTaskMaterialList,
  checkTaskCostList,
  borrowInfos = [],
  ...task
}: CheckTaskDetail) {
  const materials = (checkTaskMaterialList ?? []).map(one => ({
    ...one,
    quantityReal: one.quantityReal ?? 0,
  }))
  const borrowings = borrowInfos.filter(
    (one, index) => borrowInfos.findIndex(({ borrowNo }) => borrowNo === one.borrowNo) === index,
  )
  const chosen = task.borrowIds?.length
    ? { borrowIds: task.borrowIds, supplierStorehouseId: task.supplierStorehouseId }
    : { borrowIds: borrowings.map(({ id }) => id), supplierStorehouseId: borrowings[0]?.supplierStorehouseId }
  return {
    ...chosen,
    materialFlag: Boolean(task.materialFlag) || materials.some(one => one.quantityReal > 0),
    personalBorrowFlag: !materials.length || materials[0].purpose === purposes.borrowed,
    toStorehouseId: (materials[0]?.purpose === purposes.stock
      ? materials[0].toStorehouseId
      : '') as CheckUsage['toStorehouseId'],
    borrowNos: borrowings.map(({ borrowNo }) => borrowNo).join(),
    checkTaskMaterialList: materials,
    checkTaskCostList: (checkTaskCostList ?? []).map(one => ({ ...one, quantity: one.quantity ?? 0 })),
  }
}
export type Usage = ReturnType<typeof usageOf>
