import type { MyBorrowItem } from '@/api/serviceStation/borrowOrder'
import { statusListOf } from './borrowDict'

export const noFilters = () => ({ only: false, start: '', end: '', keyword: '' })

/** The query of a list of borrowed parts. The keyword is sent in each of the `searched` fields. */
export const holdingQuery = (
  { only, start, end, keyword }: ReturnType<typeof noFilters>,
  status: number,
  searched: ('materialNo' | 'materialName' | 'borrowerName')[],
) => ({
  ...Object.fromEntries(searched.map(field => [field, keyword || undefined])),
  borrowStartTime: start || undefined,
  borrowEndTime: end || undefined,
  onlyQueryOverdue: only ? '1' : undefined,
  statusList: statusListOf(status),
})

export const overdueTag = ({ hasOverdue }: MyBorrowItem) =>
  hasOverdue === 1 ? ({ text: '已逾期', tone: 'red' } as const) : ({ text: '正常', tone: 'green' } as const)
