import { inspectionStatuses } from '@/api/marketing/returnToCompanyInspection'
import { codes } from '@/utils/codes'

const { draft, inApproval, rejected, approved, withdrawn } = inspectionStatuses

export const statuses = codes([
  [draft, '草稿', 'grey'],
  [inApproval, '待审批', 'amber'],
  [rejected, '已驳回', 'red'],
  [approved, '已通过', 'green'],
])

export const toneOf = (status: string) => (statuses.text(status) ? statuses.tone(status) : 'grey')

export type Action = 'edit' | 'withdraw' | 'copy' | 'remove'

const actions: Record<string, Action[]> = {
  [draft]: ['edit', 'remove'],
  [inApproval]: ['withdraw'],
  [rejected]: ['edit'],
  [approved]: ['copy'],
  [withdrawn]: ['edit', 'remove'],
}
export const actionsAt = (status: string) => actions[status] ?? []
