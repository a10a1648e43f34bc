import { expect, test } from 'vitest'
import { countdownText } from './days'

test.each([
  [259_199_000, '71时59分59秒'],
  [0, '0时0分0秒'],
  [-3_723_000, '已超1时2分3秒'],
])('%i ms are left', (left, text) => expect(countdownText(left)).toBe(text))
