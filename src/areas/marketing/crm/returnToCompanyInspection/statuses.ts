import { codes } from '@/utils/codes'

export const statuses = codes([
  [100, '草稿', 'grey'],
  [200, '待审批', 'amber'],
  [300, '已驳回', 'red'],
  [400, '已通过', 'green'],
])

export const toneOf = (status: string) => (statuses.text(status) ? statuses.tone(status) : 'grey')

export type Action = 'edit' | 'withdraw' | 'copy' | 'remove'

const actions: Record<string, Action[]> = {
  100: ['edit', 'remove'],
  200: ['withdraw'],
  300: ['edit'],
  400: ['copy'],
  500: ['edit', 'remove'],
}
export const actionsAt = (status: string) => actions[status] ?? []
