import type { FeedbackStatus } from '@/api/svcdesk/svcdesk'
import { codes } from '@/utils/codes'

export const statuses = codes<FeedbackStatus>([
  [1, '待处理', 'amber'],
  [2, '待确认', 'amber'],
  [3, '已关闭', 'grey'],
  [4, '已评价', 'green'],
])

export const scoreLabels = { timeliness: '及时性：', technique: '技术水平：', attitude: '服务态度：' }
