import { expect, test } from 'vitest'
import { exactNumber, groupDigits, numberIn, typedNumber, withUnit } from './number'

test.each([
  // typed, decimals, shown, value
  ['12a34', 0, '1,234', 1234],
  ['1,2345', 0, '12,345', 12345],
  ['', 0, '', null],
  ['1234.567', 2, '1,234.56', 1234.56],
  ['12.', 2, '12.', 12],
  ['1,234,', 2, '1,234.', 1234],
  ['12,5', 2, '12.5', 12.5],
  ['1,23', 2, '123', 123],
  ['1.5.', 2, '1.5', 1.5],
  ['12.3.4', 2, '12.3', 12.3],
  ['....5', 2, '5', 5],
  ['.', 2, '', null],
  ['0.0', 2, '0.0', 0],
  ['-1.2345', 3, '1.234', 1.234],
])('%s with %i decimals', (typed, decimals, text, value) => {
  expect(typedNumber(typed, decimals)).toEqual({ text, value })
})

test('a given number keeps all its decimals', () => {
  expect([3.14159, 1234567, -1234.5, 0, null, undefined, NaN].map(groupDigits)).toEqual([
    '3.14159',
    '1,234,567',
    '-1,234.5',
    '0',
    '',
    '',
    '',
  ])
})

test('a missing figure has no unit', () => {
  expect([5, 0, '2.50', '', null, undefined].map(figure => withUnit(figure, '万元'))).toEqual([
    '5万元',
    '0万元',
    '2.50万元',
    '-',
    '-',
    '-',
  ])
})

test('what a number would change stays a text', () => {
  const texts = ['12', '-0.5', '0', '1901234567890120017', '0012', '']
  expect(texts.map(numberIn)).toEqual([12, -0.5, 0, ...texts.slice(3)])
  expect(['12', texts[3], 'null', undefined].map(exactNumber)).toEqual([12, texts[3], NaN, NaN])
})
