/*
 * Checks the texts that the lead and revisit cards derive from status numbers, and the fallback
 * for a missing truck.
 */
import { expect, test } from 'vitest'
import type { MyClue } from '@/api/digitalMarketing/leadLists'
import { myClueCard, revisitCard } from './cards'

const lead = { id: '1', clueId: '1', name: '马建国', phone: '', channelParent: '', isHeadquarter: 1 }

// The rows with `failDay` 10 and 11 pin the edge of the freeze: day 10 is still frozen, day 11
// isn't.
test.each<[Pick<MyClue, 'reqStatus' | 'followStatus'> & Partial<MyClue>, string, boolean]>([
  [{ reqStatus: 2, followStatus: 50 }, '定时再呼', true],
  [{ reqStatus: 4, followStatus: 50, isHeadquarter: 0 }, '邀约到店', false],
  [{ reqStatus: 5, followStatus: 90, failDay: 10 }, '暂败·冻结中', false],
  [{ reqStatus: 5, followStatus: 90, failDay: 11 }, '暂败', false],
])('%o shows as %s', (row, text, callable) => {
  expect(myClueCard({ ...lead, ...row }, String)).toMatchObject({ status: { text }, callable })
})

// The overdue flag outranks the status: type 1 in status 2 moves on to the second revisit only
// without it.
test.each([
  [1, 1, 0, '待首次回访'],
  [1, 2, 0, '待二次回访'],
  [1, 2, 1, '首次回访逾期'],
  [2, 0, 1, '二次回访逾期'],
  [2, 2, 0, '已完成回访'],
] as const)('revisit %i in status %i, overdue %i, is %s', (visitType, visitStatus, overdue, text) => {
  expect(revisitCard({ ...lead, visitType, visitStatus, overdue }, false)).toMatchObject({
    status: { text },
    facts: { 车辆信息: '暂无' },
  })
})
