import { expect, test } from 'vitest'
import { revisitChecks } from '@/api/digitalMarketing/revisits'
import { inDays } from '@server/core/clock'
import { blankForm, callOf, type RevisitForm } from './revisitForm'

const typed = {
  nextVisitTime: '2026-03-12',
  remark: '好',
  recommendPhone: '135',
  feedback: '异响',
  problemType: '4',
  problemTypeName: '其他',
}
const due = '2026-03-12 23:59:59'
/** The date is read during the test: before it, another file's clock may still be set. */
const reached = {
  remark: '好',
  get nextVisitTime() {
    return `${inDays(30)} 23:59:59`
  },
}

test.each<[Partial<RevisitForm>, object]>([
  [{ visitType: 2, phoneConnected: 0 }, { nextVisitTime: due }],
  [{ visitType: 1, phoneConnected: 1, evaluation: 1 }, reached],
  [
    { visitType: 2, phoneConnected: 1, evaluation: 0 },
    { nextVisitTime: null, remark: '好', feedback: '异响', problemType: '4', problemTypeName: '其他' },
  ],
])('%o checks and sends only the rows that show', (answers, sent) => {
  const form = { ...blankForm(1), ...typed, ...answers }
  expect(revisitChecks(form).filter(([isWrong]) => isWrong)).toEqual([])
  expect(callOf(form)).toEqual({ ...answers, ...sent })
})
