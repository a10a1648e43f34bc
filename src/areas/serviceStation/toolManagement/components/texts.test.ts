import { expect, test } from 'vitest'
import { toolPrice } from './texts'

test('a tool’s price has its digits in groups, and no more of them than it needs', () => {
  expect([1200, 1200.5, undefined].map(toolPrice)).toEqual(['¥1,200', '¥1,200.5', '¥0'])
})
