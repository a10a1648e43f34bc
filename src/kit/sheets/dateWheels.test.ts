/*
 * Checks `dateWheels` with one pair of limits: where a wish ends up, and how many numbers each
 * wheel offers.
 */
import { expect, test } from 'vitest'
import { dateWheels } from './dateWheels'

const min = [2024, 2, 10, 9, 30]
const max = [2026, 3, 5, 18, 0]

// In the second case the wish for January 2024 moves to 10 February, 09:30. That leaves months 2
// to 12 (11), days 10 to 29 (20), hours 9 to 23 (15) and minutes 30 to 59 (30).
test.each([
  ['between the limits every number is offered', [2025, 7, 9, 8, 7], [2025, 7, 9, 8, 7], [3, 12, 31, 24, 60]],
  ['the first month, day, hour and minute', [2024, 1, 1, 1, 1], [2024, 2, 10, 9, 30], [3, 11, 20, 15, 30]],
  ['a later hour frees the minutes', [2024, 2, 10, 10, 1], [2024, 2, 10, 10, 1], [3, 11, 20, 15, 60]],
  ['the last ones', [2030, 12, 31, 23, 59], [2026, 3, 5, 18, 0], [3, 3, 5, 19, 1]],
  ['the 31st becomes the last day of a short month', [2025, 2, 31], [2025, 2, 28], [3, 12, 28]],
  ['a leap year', [2024, 2, 31], [2024, 2, 29], [3, 11, 20]],
  ['months alone', [2024, 1], [2024, 2], [3, 11]],
])('%s', (_, wish, chosen, offered) => {
  const wheels = dateWheels(wish, min, max)
  expect(wheels.chosen).toEqual(chosen)
  expect(wheels.offered.map(numbers => numbers.length)).toEqual(offered)
})
