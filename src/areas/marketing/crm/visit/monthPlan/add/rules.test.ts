import { expect, test } from 'vitest'
import { weeksOf } from './rules'

test.each([
  ['2025-03', [31, 30, 23, 16, 9]],
  ['2025-09', [30, 28, 21, 14, 7]],
  ['2025-10', [31, 26, 19, 12, 5]],
  ['2021-02', [28, 21, 14, 7]],
])('the weeks of %s end on %j', (month, days) => {
  expect(weeksOf(month).map(one => one.day)).toEqual(days)
})
