/*
 * Adds a drag offset to a menu's own slot and checks which index swapTarget gives it, or undefined
 * if it stays.
 */
import { expect, test } from 'vitest'
import { slotOf, swapTarget } from './slots'

/** Seven menus in cells 60 px wide: a full row of five, and one of two. */
test.each([
  ['half a cell to the right', 0, [30, 0], 1],
  ['not quite half a cell', 0, [29, 0], undefined],
  ['the end of a row to the right', 4, [60, 0], undefined],
  ['the last one to the right', 6, [60, 0], undefined],
  ['half a cell to the left', 1, [-30, 0], 0],
  ['to the left, far below its row', 1, [-30, 45], undefined],
  ['down to a menu below', 1, [0, 52], 6],
  ['down where the row below has ended', 3, [0, 52], 6],
  ['down from the last row', 5, [0, 90], undefined],
  ['up', 6, [0, -63], 1],
  ['not quite up', 6, [0, -62], undefined],
])('a menu dragged %s changes places with', (_, cur, [x, y], target) => {
  const { left, top } = slotOf(cur, 60)
  // Index 3 dragged by [0, 52] has a top of 20 + 52 = 72, past the limit 71.5, and min(3 + 5, 6)
  // gives 6.
  expect(swapTarget(cur, { left: left + x, top: top + y }, 7, 60)).toBe(target)
})
