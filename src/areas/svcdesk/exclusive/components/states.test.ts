import { expect, test } from 'vitest'
import { timeliness } from './states'

test.each([
  ['0', '未超时'],
  ['1', '2小时后将超时'],
  ['2', '已超时2小时'],
] as const)('the flag %s reads %s', (overTimeFlag, text) => {
  expect(timeliness({ overTimeFlag, overTime: '2小时' }).text).toBe(text)
})
