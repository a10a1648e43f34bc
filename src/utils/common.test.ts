/*
 * Checks the helpers that turn dates, codes and lists of names into text for display, and the
 * comparison of a start with an end, which shows a toast when the order is wrong. Tests that fake
 * the clock or the console leave the clean-up to the hook after each test.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { shownToast } from '@/runtime/feedback'
import {
  cutNextFollowTime,
  filterDict,
  formatDate,
  getCommonDate,
  getCommonTomorrowDate,
  getCommonTomorrowTime,
  getJudgmentTime,
  IntentionCarTypeHandle,
} from './common'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('formatDate', () => {
  // Months count from 0, so 4 is May. The date is built from local parts and formatted in local
  // time, so the expected texts hold in every time zone.
  const morning = new Date(2024, 4, 2, 9, 5, 3)

  it.each([
    [morning, undefined, '2024-05-02 09:05'],
    [morning, 'yyyy-MM-dd hh:mm:ss', '2024-05-02 09:05:03'],
    [morning, 'yy-M-d h:m', '24-5-2 9:5'],
    [morning, 'yyyy年MM月', '2024年05月'],
    [morning.getTime(), 'hh:mm', '09:05'],
    ['2024-05-02 00:30:00', 'hh:mm', '00:30'],
    ['2024-05-02', 'dd hh', '02 00'],
    [0, undefined, ''],
    [null, undefined, ''],
  ])('%s as %s reads "%s"', (value, pattern, text) => {
    expect(formatDate(value, pattern)).toBe(text)
  })

  it('shows nothing for what is no date, and warns', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
    expect(formatDate('soon')).toBe('')
    expect(warn).toHaveBeenCalledOnce()
  })
})

it('tells today and the time a day later, over the end of a year', () => {
  vi.useFakeTimers({ now: new Date(2024, 11, 31, 23, 5, 9) })
  expect([getCommonDate(), getCommonTomorrowDate(), getCommonTomorrowTime()]).toEqual([
    '2024-12-31',
    '2025-01-01',
    '2025-01-01 23:05:09',
  ])
})

// Both kinds refuse the same wrong order and differ in their message. Equal times pass, even if
// one is written with dashes and the other with slashes. An empty start gives no verdict and no
// message.
it.each([
  ['greater', '2024-05-02 10:00', '2024-05-01 10:00', false, '开始时间不能大于结束时间'],
  ['less', '2024-05-02 10:00', '2024-05-01 10:00', false, '结束时间不能小于开始时间'],
  ['greater', '2024-05-02 10:00', '2024/05/02 10:00', true, undefined],
  ['less', '2024-05-02 09:59', '2024-05-02 10:00', true, undefined],
  ['greater', '', '2024-05-01 10:00', undefined, undefined],
])('judges "%s" from %s to %s as %s', (kind, start, end, answer, message) => {
  expect(getJudgmentTime(kind, start, end)).toBe(answer)
  expect(shownToast.value?.message).toBe(message)
})

it('prepares values of records for display', () => {
  expect(cutNextFollowTime('2024-05-02 09:05:03')).toBe('2024-05-02')
  expect(cutNextFollowTime(undefined)).toBe('')
  expect(IntentionCarTypeHandle('A,B,C')).toBe('A/B/C')
  expect(IntentionCarTypeHandle(null)).toBe('')

  const entries = [
    { dicCode: '1', dicValue: '新车' },
    { dicCode: '2', dicValue: '二手车' },
  ]
  expect(filterDict('2', entries)).toBe('二手车')
  // The code has to match in type as well: the number 2 doesn't find the text "2", unlike in
  // `dictText`, which compares both as text.
  expect(filterDict(2, entries)).toBeUndefined()
})
