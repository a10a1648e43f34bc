import { beforeEach, expect, test } from 'vitest'
import type { ContactInfo } from '@/api/customerBook'
import { failedContactChecks } from '@/features/customerBook/contacts'
import { mountForm } from '@/features/customerBook/testing'
import { internationalCast } from '@server/gcustomer/cast'
import { signInAs } from '@server/testing'
import { internationalMarket as market } from './international'

beforeEach(() => signInAs(internationalCast.representative))

const place = { provinceName: '泰国' }
const named = { query: { invoiceName: '海岬港务', eid: '' } }

test.each<[category: string, steps: [complaint: string, mend: object][]]>([
  [
    '1',
    [
      ['请选择公司名称', named],
      ['请选择场景类型', { sceneType: '6' }],
      ['请输入场景名称', { sceneName: '港' }],
      ['场景名称需要2-4个中文', { sceneName: '盐场' }],
      ['请选择客户来源', { source: '1' }],
      ['请选择客户地址', { provinceCityAreaObj: place }],
      ['请输入详细地址', { provinceCityAreaObj: { ...place, address: '港口大道' } }],
      ['请选择客户类别', { classification: '1' }],
    ],
  ],
  [
    '3',
    [
      ['请输入客户姓名', { name: 'Anan' }],
      ['请选择国家/地区号', { nationName: '66' }],
      ['请输入手机号', { phone: '8123' }],
      ['请选择客户来源', { source: '1' }],
      ['请选择客户地址', place],
    ],
  ],
  [
    '4',
    [
      ['请选择公司名称', named],
      ['请选择客户来源', { source: '1' }],
      ['请选择客户地址', { provinceCityAreaObj: { ...place, address: '港口大道' } }],
    ],
  ],
])(
  'asks for the fields of category %s in their order, and never for grades or the type',
  async (category, steps) => {
    const { form, complaint, stateOf } = await mountForm(market, 'add', category)
    for (const [text, mend] of steps) {
      expect(await complaint()).toBe(text)
      Object.assign(form, mend)
    }
    expect(await complaint()).toBeUndefined()
    expect(stateOf('type').required).toBe(true)
  },
)

test('a save keeps the level with its text, until a grade decides it', async () => {
  const { form, getReqData, takeCustomer } = await mountForm(market, 'edit', '2')
  const { id } = await market.api.addCustomer({ customerCate: 2, name: '海岬物流', level: 3 })
  takeCustomer(await market.api.companyDetail({ id }))
  expect(getReqData()).toMatchObject({ level: 3, levelName: '重要' })
  await market.api.editCustomer(getReqData())
  expect(await market.api.companyDetail({ id })).toMatchObject({ level: 3 })
  form.orgTrade = '1'
  expect(getReqData()).toMatchObject({ level: 1, levelName: '战略' })
})

const wrongIn = (...contacts: Partial<ContactInfo>[]) =>
  failedContactChecks(
    contacts.map(one => ({ name: 'Anan', phone: '', canModify: true, ...one })),
    { rows: [], checks: market.contacts.checks },
  ).map(([, text]) => text)

test.each<[Partial<ContactInfo>[], string[]]>([
  [[{ name: '', email: 'a' }], ['请输入联系人一客户名称']],
  [[{ phone: '8123' }], ['请输入联系人一电话或邮箱']],
  [[{ email: 'a' }, { email: 'b' }, { phone: 'x', nationName: '66' }], []],
  [
    [
      { phone: '8123', nationName: '66' },
      { phone: '8123', nationName: '84' },
    ],
    ['请不要输入重复的联系人电话'],
  ],
])('finds in the contacts %j: %j', (contacts, texts) => {
  expect(wrongIn(...contacts)).toEqual(texts)
})

test.each([
  [{ code: 200105, message: '不能转让给自己' }, false],
  [{ code: 200105, message: '此客户有拜访待办' }, true],
  [{ code: 400, message: '该人员不在销售组织中' }, true],
])('tells the failed transfer %o in a dialog: %s', (failure, inDialog) => {
  expect(market.explainsInDialog(failure)).toBe(inDialog)
})
