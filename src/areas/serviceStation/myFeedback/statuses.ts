import type { FeedbackStatus } from '@/api/svcdesk/svcdesk'
import type { Tone } from '@/runtime/pages'

export const statuses: Record<FeedbackStatus, { text: string; tone: Tone }> = {
  1: { text: '待处理', tone: 'amber' },
  2: { text: '待确认', tone: 'blue' },
  3: { text: '已关闭', tone: 'grey' },
  4: { text: '已评价', tone: 'green' },
}
