/*
 * Checks which colour a status word gets, and that a code's own tone goes first.
 */
import { expect, test } from 'vitest'
import { codes } from './codes'
import { usualTone } from './tones'

// The order of the patterns decides: '完工审批-已驳回' is red for its ending, before amber is tried.
test.each([
  ['待支付', 'amber'],
  ['异常完工-审批中', 'amber'],
  ['异常完工审批', 'amber'],
  ['完工审批-已驳回', 'red'],
  ['已完成', 'green'],
  ['已使用', 'green'],
  ['已取消', 'grey'],
  ['进行中', 'blue'],
  ['接待客户', 'blue'],
])('%s is %s', (text, tone) => expect(usualTone(text)).toBe(tone))

test('a code takes the tone of its word, unless it has its own', () => {
  const states = codes([
    [1, '待处理'],
    [2, '待处理', 'red'],
  ])
  expect([1, 2, 3].map(states.tone)).toEqual(['amber', 'red', 'blue'])
})
