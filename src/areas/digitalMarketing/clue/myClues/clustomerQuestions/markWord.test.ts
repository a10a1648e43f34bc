import { expect, test } from 'vitest'
import { markWord } from './markWord'

test.each([
  ['<b>b</b> b', 'b', '<b><mark>b</mark></b> <mark>b</mark>'],
  ['油耗(高速)', '(', '油耗<mark>(</mark>高速)'],
  ['KT500 的油耗', ' kt500', '<mark>KT500</mark> 的油耗'],
  ['油耗', ' ', '油耗'],
  ['a &lt;i&gt;', '<i>', 'a <mark>&lt;i&gt;</mark>'],
])('in %s, %s is marked only as text', (html, word, marked) => expect(markWord(html, word)).toBe(marked))
