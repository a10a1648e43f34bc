import { expect, test } from 'vitest'
import { isComplete } from '@/api/serviceStation/invoice'

test.each([
  ['ENTERPRISE', { phone: '' }, false],
  ['ENTERPRISE', {}, true],
  ['INDIVIDUAL', { address: '', bank: '', bankAccount: '', phone: '' }, true],
  ['INDIVIDUAL', { email: '' }, false],
  ['', {}, false],
])('whether an invoice for "%s" can be asked for without %o', (orgType, empty, can) => {
  const whole = { address: '港城路1号', bank: '岚川银行', bankAccount: '6200', email: 'a@b.cn', phone: '138' }
  expect(isComplete({ orgType, ...whole, ...empty })).toBe(can)
})
