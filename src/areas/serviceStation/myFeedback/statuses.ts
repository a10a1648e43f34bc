import type { FeedbackStatus } from '@/api/svcdesk/svcdesk'
import { codes } from '@/utils/codes'

export const statuses = codes<FeedbackStatus>([
  [1, '待处理', 'amber'],
  [2, '待确认', 'blue'],
  [3, '已关闭', 'grey'],
  [4, '已评价', 'green'],
])
