import { expect, test } from 'vitest'
import { isComplete } from '@/api/serviceStation/invoice'
import { invoiceFormOf, invoiceRequestOf } from './invoiceRequest'
import type { Sale } from './sales'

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

test("a customer's first invoice begins with his own record, and the next one with the last", () => {
  const own = { address: '港城路1号', phone: '138', bank: '岚川银行', bankAccount: '6200', email: 'a@b.cn' }
  const last = { ...own, address: '货运大道2号', bank: '' }
  const sale = { crmInfo: { orgType: 'INDIVIDUAL', idCard: '3301', ...own } } as Sale
  const first = invoiceFormOf(sale)
  expect(first).toMatchObject(own)
  expect(invoiceFormOf({ ...sale, invoiceHistoryInfo: last })).toMatchObject(last)
  expect(invoiceRequestOf(first, sale, []).IT_INVOICE).toMatchObject({ ...own, idCard: '3301' })
})
