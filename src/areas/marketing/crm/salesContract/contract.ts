import { contractStatuses, type SalesContract } from '@/api/marketing/salesContract'
import { handOver } from '@/kit/page/handOver'
import { isEmpty } from '@/utils/form'
import { formatMoney } from '@/utils/money'

/** The contract that was last opened from the list. */
export const contractBaseInfo = handOver<SalesContract>('contractBaseInfo')
/** The numbers of the orders that have just come into a stock plan. */
export const plannedOrders = handOver<string[]>('plannedOrders')

export const statusTag = ({ contractStatusName: text }: Partial<SalesContract>) =>
  ({ text, tone: text === contractStatuses.completed ? 'green' : 'amber' }) as const

export const totalOf = ({ totalContractValue: total }: Partial<SalesContract>) =>
  isEmpty(total) ? '-' : `¥${formatMoney(total)}`
