import { expect, test } from 'vitest'
import { timeliness } from './states'

test.each([
  ['0', '未超时'],
  ['1', '2小时后将超时'],
  ['2', '已超时2小时'],
] as const)('the flag %s reads the same as a text and as a number', (overTimeFlag, text) => {
  for (const flag of [overTimeFlag, Number(overTimeFlag) as never])
    expect(timeliness({ overTimeFlag: flag, overTime: '2小时' }).text).toBe(text)
})
