import { expect, test } from 'vitest'
import { customerBookAt, dictionariesOf } from '@/api/customerBook'
import { photoStores } from '@/api/uploads'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import type { Market } from './market'
import { salesMarket } from './markets/sales'
import { mountForm } from './testing'

const api = customerBookAt('api/small')

/** A market with one category, texts of its own, and its tabs out of order. */
const market: Market = {
  list: salesMarket.list,
  explainsTransfer: () => true,
  root: '/gcustomer',
  api,
  photos: photoStores.tenants,
  dictionarySource: dictionariesOf(api),
  categories: [{ code: '5', name: '政府客户' }],
  ownFields: () => ({}),
  companyFacts: () => ({}),
  dictionaries: { customerSource: 'source' },
  entryText: entry => entry.dicValue,
  requirable: [{ property: 'name', field: 'name', categories: ['5'] }],
  checks: [{ field: 'name', ifRequired: true, fails: form => !form.name, text: '请输入政府名称' }],
  isLocked: () => false,
  levelOf: () => '',
  levelCriteria: [],
  mergeable: [],
  lastCheck: async () => true,
  results: () => ({}),
  request: () => ({ concatName: '何静' }),
  tabs: {
    add: {
      list: [
        { navIndex: 1, name: '联系人', pane: 'tabContacts' },
        { navIndex: 3, name: '用户标签', pane: 'tabUserTag' },
        { navIndex: 2, name: '客户地址', pane: 'tabCustomerAddress' },
      ],
      checked: ['tabContacts'],
    },
    edit: { list: [], checked: [] },
  },
  contacts: { rows: [], faults: () => [], decisionTypes: () => 'decisionType' },
}

test('follows a market by its definition alone', async () => {
  await signInAs(cast.salesperson)
  const rules = [{ dicCode: 5, dicValue: '[{"property":"name","required":true}]' }]
  intercept(url =>
    url.includes('api/small/queryByDictTypeList') ? Response.json({ customerConfig_5: rules }) : undefined,
  )
  const used = await mountForm(market, 'add', '5')
  expect(await used.complaint()).toBe('请输入政府名称')

  used.form.name = '澄湾市政府'
  expect(await used.complaint()).toBeUndefined()
  expect(await used.checkRequiredData(() => true)).toEqual({})
  expect(used.getReqData()).toMatchObject({ name: '澄湾市政府', customerCate: 5, concatName: '何静' })
})
