import { expect, test } from 'vitest'
import type { ContactInfo } from '@/api/customerBook'
import { mainlandChecks as checks, failedContactChecks } from './contacts'

const person = { rows: [{ key: 'name' }, { key: 'sex', required: false }], checks }
const company = {
  rows: [{ key: 'tel' }, ...['sex', 'position', 'decisionTypeName'].map(key => ({ key, required: true }))],
  checks,
}
const known: ContactInfo = {
  name: '钱卫东',
  phone: '13705700001',
  sex: '男',
  position: '车队长',
  decisionTypeName: '决策者',
  canModify: true,
}
const textsOf = (...found: Parameters<typeof failedContactChecks>) =>
  failedContactChecks(...found).map(([, text]) => text)
const activity = (imgList: unknown[]) => JSON.stringify({ text: '聚餐', imgList })

test.each<[string, Partial<ContactInfo>]>([
  ['请输入联系人一姓名', { name: ' ' }],
  ['请输入联系人一电话', { phone: '', birthday: '1985-06-12' }],
  ['请完善联系人一生日信息', { birthday: '1985-06-12' }],
  ['请完善联系人一生日信息', { dayType: 1 }],
  ['请上传深度活动的照片', { singleDeepActivity: activity([]) }],
  ['请输入正确的联系人一电话', { phone: '+8613705700001' }],
  ['请输入正确的联系人一其他电话', { tel: '12345' }],
  ['请选择联系人一性别', { sex: '' }],
  ['请输入联系人一职务', { position: '' }],
  ['请选择联系人一决策类型', { decisionTypeName: '' }],
])('%s: %o', (text, fault) => {
  expect(textsOf([{ ...known, ...fault }], company)).toEqual([text])
  expect(textsOf([{ ...known, ...fault, canModify: false }], company)).toEqual([])
})

test('accepts a person with name and phone, and a note that can’t be read', () => {
  const contact = { name: '钱卫东', phone: '13705700001', canModify: true, tel: '12345' }
  expect(textsOf([contact], person)).toEqual([])
  expect(textsOf([{ ...known, singleDeepActivity: activity([{}]) }], company)).toEqual([])
  expect(textsOf([{ ...known, singleDeepActivity: '{' }], company)).toEqual([])
})

test('looks at all contacts, and at their phones together', () => {
  const other = { ...known, position: '' }
  const locked = { ...known, phone: '137****0001', canModify: false }
  expect(textsOf([], company)).toEqual(['最少需要添加1个联系人'])
  expect(textsOf([known, other], company)).toEqual(['请输入联系人二职务', '请不要输入重复的联系人电话'])
  expect(textsOf([locked, locked], company)).toEqual([])
})
