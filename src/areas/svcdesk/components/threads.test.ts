import { expect, test } from 'vitest'
import type { AppealApproval, IssueReply } from '@/api/svcdesk/workOrders'
import { showsTime, threadsOf } from './threads'

test.each([
  [0, {}, '审核中'],
  [1, {}, '同意  属实'],
  [3, {}, '拒绝  属实'],
  [3, { otherwise: '撤销' }, '撤销  属实'],
  [2, { gap: '' }, '拒绝属实'],
])('an approval in status %i, worded %o, follows its own appeal as "%s"', (status, wording, text) => {
  const appeal = { id: 7, replyType: 3, content: '申请免责' } as IssueReply
  const approvals = [7, 8].map(replyId => ({ replyId, status, content: '属实' }) as AppealApproval)
  expect(threadsOf([appeal], approvals, wording).appeals.map(one => one.content)).toEqual(['申请免责', text])
})

test('a message shows its time after more than an hour', () => {
  const messages = ['09:00', '10:00', '11:01'].map(time => ({ replyTime: `2026-05-01 ${time}:00` }))
  expect(messages.map((_, index) => showsTime(messages, index))).toEqual([true, false, true])
})
