/*
 * Walks the add form of a sales customer through its required fields: a step expects one
 * complaint, then fills in just what that complaint asks for. The order of the steps is therefore
 * the order in which the form complains.
 */
import { expect, test } from 'vitest'
import { mountForm } from '@/components/customerBook/testing'
import { signInAs } from '@server/testing'
import { salesMarket, type SalesForm } from './market'

test('asks for what a company lacks, one after the other', async () => {
  await signInAs('13800138001')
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
  // No step fills in a level.
  expect(levelName.value).toBe('S级')
})
