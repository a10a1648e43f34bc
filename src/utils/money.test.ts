import { expect, it } from 'vitest'
import { divide, fixed, formatAmount, formatMoney, minus, plus, round, times, sumOf } from './money'

it('calculates without the errors of binary fractions', () => {
  expect(times(1280.1, 3)).toBe(3840.3)
  expect(plus(0.1, '0.2', null, 'abc')).toBe(0.3)
  expect(minus(0.3, 0.1, 0.2)).toBe(0)
  expect(sumOf([19.9, 0.07], price => times(price, 3))).toBe(59.91)
  expect([round(1.005), round(-1.005), round(-0.001)]).toEqual([1.01, -1.01, 0])
  expect([divide(100, 3), divide(1, 8, 3), divide(1, '')]).toEqual([33.33, 0.125, 0])
  expect([fixed(1234.5), fixed(-0.001)]).toEqual(['1234.50', '0.00'])
})

it.each([
  [1234.5, '1,234.50'],
  ['1234567.891', '1,234,567.89'],
  [-20, '-20.00'],
  [0, '0.00'],
  ['', '0.00'],
  [undefined, '0.00'],
  ['abc', '0.00'],
])('shows the amount %s as %s', (value, text) => {
  expect(formatAmount(value)).toBe(text)
})

it.each([
  [1000000.05, '1,000,000.05'],
  [1234.5, '1,234.5'],
  ['1234.50', '1,234.50'],
  [-1234, '-1,234'],
  [1280.1 * 3, '3,840.3'],
  [-999, '-999'],
  [0, '0'],
  [null, '0'],
])('shows %s yuan as %s', (value, text) => {
  expect(formatMoney(value)).toBe(text)
})
