import { inspectionStatuses } from '@/api/marketing/returnToCompanyInspection'
import type { Tone } from '@/runtime/pages'

const { draft, inApproval, rejected, approved, withdrawn } = inspectionStatuses

const tones: Record<string, Tone> = { [inApproval]: 'amber', [rejected]: 'red', [approved]: 'green' }
export const toneOf = (status: string) => tones[status] ?? 'grey'

export type Action = 'edit' | 'withdraw' | 'copy' | 'remove'

const actions: Record<string, Action[]> = {
  [draft]: ['edit', 'remove'],
  [inApproval]: ['withdraw'],
  [rejected]: ['edit'],
  [approved]: ['copy'],
  [withdrawn]: ['edit', 'remove'],
}
export const actionsAt = (status: string) => actions[status] ?? []
