/*
 * Converts a check task between three shapes: the loaded detail, the state the form edits and the
 * item that is sent. `withEntries` builds the form state from the examiner's draft or, failing
 * that, from the task itself through `usageOf`. `enteredInto` goes the other way and reduces the
 * form state to what a draft holds, and `sentItem` trims an item for sending.
 */
import { omit, pick } from 'es-toolkit'
import {
  purposes,
  type CheckTaskDetail,
  type CheckUsage,
  type IssueRecord,
} from '@/api/serviceStation/checkOrder'
import type { Finding } from '@/api/serviceStation/checkRules'
import { checkDraft } from '@/areas/serviceStation/components/checkHandover'

/**
 * The content of a draft. The form state calls the remark `enteredRemark`, so it is renamed on the
 * way in and out.
 */
export interface Entries {
  issueRecords: IssueRecord[]
  otherRecords: IssueRecord[]
  usage: Usage
  remark?: string
}
/**
 * The task id is part of the key, so entries for task 12 are kept under `checkEntries12`, apart
 * from those of other tasks.
 */
export const draftOf = ({ id }: { id: number }) => checkDraft<Entries>(`checkEntries${id}`)

/** The items without their counts of running uploads. */
const kept = (items: IssueRecord[]) => items.map(item => omit(item as Finding, ['uploading']))
export const enteredInto = (
  task: Pick<Entries, 'issueRecords' | 'otherRecords' | 'usage'> & { enteredRemark: string },
): Entries => ({
  issueRecords: kept(task.issueRecords),
  otherRecords: kept(task.otherRecords),
  usage: task.usage,
  remark: task.enteredRemark,
})

/**
 * The defaults follow the spread so that they replace a null as well as a missing value. A verdict
 * of 0 survives `??`; only null or undefined becomes 1. Upload counts start at zero because `kept`
 * leaves them out of the draft.
 */
const findings = (items: IssueRecord[]) =>
  items.map((item): Finding => ({
    ...item,
    qualified: item.qualified ?? 1,
    issueVideos: item.issueVideos ?? [],
    uploading: { issuePhotos: 0, dealPhotos: 0 },
  }))

/**
 * A task without an examiner is open to everyone. Once one is set, only the same phone number
 * passes, so a missing phone fails.
 */
export const mayExamine = ({ examinerTel }: Pick<CheckTaskDetail, 'examinerTel'>, phone?: string) =>
  !examinerTel || examinerTel === phone

/** The task as the page shows it, for its examiner with his draft. Items without a verdict count as qualified. */
export function withEntries(task: CheckTaskDetail, phone?: string) {
  const draft = mayExamine(task, phone) ? draftOf(task).itemsIn(task.status) : undefined
  // It is all or nothing: an existing draft supplies the records, usage and remark together, and
  // nothing is merged field by field from the task. A draft without a remark therefore gives an
  // empty one.
  const { issueRecords, otherRecords, usage, remark = '' } = draft ?? { ...task, usage: usageOf(task) }
  return {
    ...task,
    issueRecords: findings(issueRecords),
    otherRecords: findings(otherRecords),
    usage,
    enteredRemark: remark,
  }
}

/** An item as it is sent: a qualified one without its entries about a defect. */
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
  // Quantities become numbers here, before `materialFlag` compares them with 0.
  const materials = (checkTaskMaterialList ?? []).map(one => ({
    ...one,
    quantityReal: one.quantityReal ?? 0,
  }))
  // Keeps the first row of each borrow number: rows numbered A, A, B leave the first A and B, as
  // the second A finds index 0 instead of its own 1.
  const borrowings = borrowInfos.filter(
    (one, index) => borrowInfos.findIndex(({ borrowNo }) => borrowNo === one.borrowNo) === index,
  )
  // The ids and the supplier storehouse come from the same source, so they stay a pair. Without
  // stored ids, each distinct borrowing counts as chosen and the first one gives the storehouse.
  const chosen = task.borrowIds?.length
    ? { borrowIds: task.borrowIds, supplierStorehouseId: task.supplierStorehouseId }
    : { borrowIds: borrowings.map(({ id }) => id), supplierStorehouseId: borrowings[0]?.supplierStorehouseId }
  // The first material decides the purpose for the whole list. An empty list counts as personal
  // borrowing and has no target storehouse. A quantity above 0 switches `materialFlag` on even if
  // the task's own flag is off.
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
