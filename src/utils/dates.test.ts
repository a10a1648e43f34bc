/*
 * Checks how `formatDate` treats patterns, kinds of input and values that are no date, and that a
 * follow-up keeps only its day.
 */
import { describe, expect, it, test, vi } from 'vitest'
import { cutNextFollowTime, formatDate } from './dates'

describe('formatDate', () => {
  const morning = new Date(2024, 4, 2, 9, 5, 3)

  // A text without a time is read as local midnight, hence the hour "00". The number 0 counts as
  // missing, not as a day in 1970.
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

test('a follow-up has a day', () => {
  expect(cutNextFollowTime('2024-05-02 09:05:03')).toBe('2024-05-02')
  // Without the early return for empty values, dayjs would read undefined as the present.
  expect(cutNextFollowTime(undefined)).toBe('')
})
