import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import { mountForm } from '@/features/customerBook/testing'
import { shownModals } from '@/runtime/feedback'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { salesMarket, type SalesForm } from './sales'

beforeEach(async () => void (await signInAs(cast.salesperson)))

test('asks for what a company lacks, one after the other', async () => {
  const { form, levelName, complaint } = await mountForm(salesMarket, 'add', '1')
  const steps: [text: string, fill: Partial<SalesForm>][] = [
    ['请选择公司名称', { query: { invoiceName: '恒远', eid: '' } }],
    ['请在公司列表中选择公司名称', { query: { invoiceName: '恒远物流有限公司', eid: 'company-1' } }],
    ['请选择公司性质', { orgNature: 23, orgNatureName: '民营企业' }],
    ['请选择上市公司', { onlineMarket: '0', onlineMarketName: '非上市公司' }],
    ['请选择行业地位', { orgTrade: 1, orgTradeName: '全国前50' }],
  ]
  for (const [text, fill] of steps) {
    expect(await complaint()).toBe(text)
    Object.assign(form, fill)
  }
  expect(levelName.value).toBe('S级')
})

test.each<[what: string, category: string, fields: Partial<SalesForm>, complaint: string | undefined]>([
  ['a person without a name', '3', {}, '请输入客户姓名'],
  ['a number that begins with 12', '3', { name: '钱卫东', phone: '12705700000' }, '请输入正确的手机号'],
  ['a number with the country code', '3', { name: '钱卫东', phone: '+8613705700000' }, '请选择客户来源'],
  ['a landline', '3', { name: '钱卫东', phone: '0571-88005678' }, '请输入正确的手机号'],
  [
    'a company whose name can no longer be changed',
    '2',
    { query: { invoiceName: '', eid: '' } },
    '请选择公司性质',
  ],
])('checks %s on the page of a customer', async (_, category, fields, text) => {
  const { form, complaint } = await mountForm(salesMarket, 'edit', category)
  form.params.detailsCustomerCate = category
  Object.assign(form, { sceneType: 1, sceneTypeName: '港口' }, fields)
  expect(await complaint()).toBe(text)
})

test.each([
  [{ orgNature: '23', orgTrade: 1 }, '1'],
  [{ orgNature: 15, orgBuyNum: 7 }, '2'],
  [{ orgSale: '4' }, '4'],
  [{ orgSale: '4', customerCate: '3' }, ''],
  [{}, ''],
])('gives %o the level "%s"', (fields, level) => {
  expect(salesMarket.levelOf(fields as SalesForm)).toBe(level)
})

test('asks about duplicates first, and then about a type that does not fit', async () => {
  const duplicate = { id: 7, name: '北岭车队', phone: '13705700000' }
  intercept(url => {
    if (url.includes('canMerge')) return Response.json({ data: [duplicate] })
    if (url.includes('queryClassifyCustomer')) return Response.json({ data: 'A' })
  })
  const { form, merge, checkRequiredData, getReqData } = await mountForm(salesMarket, 'edit', '2')
  Object.assign(form, { sceneTypeName: '港口', sourceName: '自主开发', orgNatureName: '民营企业' })
  Object.assign(form, { onlineMarketName: '非上市公司', type: '13' })
  form.params.detailsCustomerCate = '2'
  const answers: unknown[] = []
  const check = async () => {
    void checkRequiredData(() => true).then(mergeChoice => answers.push(mergeChoice))
    await flushPromises()
  }

  await check()
  merge.decide({ mergeCustomerId: 7 })
  await flushPromises()
  expect(answers).toEqual([{ mergeCustomerId: 7 }])
  expect(getReqData({ mergeCustomerId: 7 })).toMatchObject({ mergeCustomerId: 7 })

  for (const confirmed of [false, true]) {
    await check()
    merge.decide({})
    await flushPromises()
    expect(shownModals[0].content).toBe('系统检查该客户有发货过账历史，请确认是否修改为P类客户？')
    shownModals[0].answer(confirmed)
    await flushPromises()
  }
  expect(answers.slice(1)).toEqual([undefined, {}])
  expect(getReqData()).not.toHaveProperty('mergeCustomerId')
})
