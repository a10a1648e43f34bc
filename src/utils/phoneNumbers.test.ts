import { expect, test } from 'vitest'
import { isMobileNumber, isPhoneNumber } from './phoneNumbers'

test.each([
  ['13800138000', true, true],
  ['+8613800138000', true, true],
  ['008613800138000', true, true],
  ['8613800138000', false, false],
  ['12800138000', false, false],
  ['1380013800', false, false],
  ['138 0013 8000', false, false],
  ['010-1234567', false, true],
  ['0755-12345678', false, true],
  ['0755 12345678', false, false],
  ['075512345678', false, false],
  ['10-1234567', false, false],
  [undefined, false, false],
])('%s: mobile %s, any phone %s', (number, mobile, phone) => {
  expect([isMobileNumber(number), isPhoneNumber(number)]).toEqual([mobile, phone])
})
