import { describe, expect, it, test, vi } from 'vitest'
import { cutNextFollowTime, dateWheels, formatDate } from './dates'

const min = [2024, 2, 10, 9, 30]
const max = [2026, 3, 5, 18, 0]

test.each([
  ['between the limits every number is offered', [2025, 7, 9, 8, 7], [2025, 7, 9, 8, 7], [3, 12, 31, 24, 60]],
  ['the first month, day, hour and minute', [2024, 1, 1, 1, 1], [2024, 2, 10, 9, 30], [3, 11, 20, 15, 30]],
  ['a later hour frees the minutes', [2024, 2, 10, 10, 1], [2024, 2, 10, 10, 1], [3, 11, 20, 15, 60]],
  ['the last ones', [2030, 12, 31, 23, 59], [2026, 3, 5, 18, 0], [3, 3, 5, 19, 1]],
  ['the 31st becomes the last day of a short month', [2025, 2, 31], [2025, 2, 28], [3, 12, 28]],
  ['a leap year', [2024, 2, 31], [2024, 2, 29], [3, 11, 20]],
  ['months alone', [2024, 1], [2024, 2], [3, 11]],
])('%s', (_, wish, stand, offered) => {
  const wheels = dateWheels(wish, min, max)
  expect(wheels.stand).toEqual(stand)
  expect(wheels.offered.map(numbers => numbers.length)).toEqual(offered)
})

describe('formatDate', () => {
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

test('a follow-up has a day', () => {
  expect(cutNextFollowTime('2024-05-02 09:05:03')).toBe('2024-05-02')
  expect(cutNextFollowTime(undefined)).toBe('')
})
