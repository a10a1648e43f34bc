import { contractStatuses, type SalesContract } from '@/api/marketing/salesContract'
import { stored } from '@/device/storage'

/** The contract that was last opened from the list. */
export const contractBaseInfo = stored<SalesContract>('contractBaseInfo', { until: 'switchOrg' })

export const statusTag = ({ contractStatusName: text }: Partial<SalesContract>) =>
  ({ text, tone: text === contractStatuses.completed ? 'green' : 'amber' }) as const
