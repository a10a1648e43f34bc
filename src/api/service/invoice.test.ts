import { expect, test } from 'vitest'
import { withOwnFields } from './invoice'

test.each([
  ['INDIVIDUAL', { idCard: '33010', phone: '137' }],
  ['ENTERPRISE', { taxNo: '9133', address: '西园路', phone: '137', bank: '岚川银行', bankAccount: '622' }],
])('the invoice for the type %s says nothing that was entered for the other', (orgType, own) => {
  const shared = { orgType, invoiceName: '张建军', invoiceContent: '参观服务费', email: 'a@b.cn' }
  const blank = { taxNo: '', address: '', phone: '', bank: '', bankAccount: '', idCard: '' }
  const entered = { taxNo: '9133', address: '西园路', phone: '137', bank: '岚川银行', bankAccount: '622' }
  expect(withOwnFields({ ...shared, ...entered, idCard: '33010' })).toEqual({ ...shared, ...blank, ...own })
})
