import { expect, test } from 'vitest'
import { dialled, isForeignNumber, isMobileNumber, isPhoneNumber } from './phoneNumbers'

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

test.each([
  ['812345678', '66', '+66 812345678', true],
  ['81-234 5678', '66', '+66 81-234 5678', true],
  ['(2) 123 4567', '66', '+66 (2) 123 4567', true],
  ['+66 81 234 5678', '66', '+66 81 234 5678', true],
  ['081 234 5678', '66', '+66 81 234 5678', true],
  ['(02) 123 4567', '66', '+66 (2) 123 4567', true],
  ['06 1234 5678', '39', '+39 06 1234 5678', true],
  ['66812345678', '66', '+66 812345678', true],
  ['66-81-234-5678', '66', '+66 81-234-5678', true],
  ['7012345678', '7', '+7 7012345678', true],
  ['1.23.45.67.89', '33', '+33 1.23.45.67.89', true],
  ['0066812345678', '66', '0066812345678', true],
  ['13800138000', '86', '13800138000', false],
  ['+8613800138000', '86', '+8613800138000', false],
  ['unknown', '66', '+66 unknown', false],
  ['', '66', '', false],
])('%s in %s is dialled as %s, a number abroad: %s', (phone, code, number, isForeign) => {
  expect([dialled(phone, code), isForeignNumber(dialled(phone, code))]).toEqual([number, isForeign])
})
