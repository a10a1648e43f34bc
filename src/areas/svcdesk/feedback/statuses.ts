import { issueStates } from '@/api/svcdesk/workOrders'
import { codes } from '@/utils/codes'

/** The states of a feedback. The list and the detail have different texts for 4 to 6. */
const statusesWith = (between: string) =>
  codes([
    [issueStates.open, '待处理', 'amber'],
    [issueStates.solved, '待确认', 'amber'],
    [issueStates.closed, '已关闭', 'grey'],
    ...[4, 5, 6].map(code => [code, between, 'grey'] as const),
    [issueStates.inAppeal, '申诉中', 'amber'],
    [issueStates.appealDecided, '申诉完成', 'grey'],
    [issueStates.delayed, '延期关闭', 'grey'],
  ])

export const listedStatuses = statusesWith('已关闭')
export const statusText = statusesWith('待定')
