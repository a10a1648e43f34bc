import { feedbackStates } from '@/api/svcdesk/feedback'
import { codes } from '@/utils/codes'

export const statuses = codes([
  [feedbackStates.open, '待处理', 'amber'],
  [feedbackStates.solved, '待确认', 'amber'],
  [feedbackStates.closed, '已关闭', 'grey'],
  [feedbackStates.evaluated, '已评价', 'green'],
])

export const scoreLabels = { timeliness: '及时性：', technique: '技术水平：', attitude: '服务态度：' }
