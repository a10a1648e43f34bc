/*
 * Checks on the stock page that changing the quantity of one entry leaves the others alone.
 */
import { expect, test } from 'vitest'
import type { PartStockRecord } from '@/api/serviceStation/stock'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import index from './index.vue'

test('a quantity counts for its own part and store alone', async () => {
  await signInAs(cast.stationManager)
  // Both records share their part and differ only in the store, so quantities kept by part alone
  // would change together.
  const list = ['一号库', '二号库'].map((storehouseName): PartStockRecord => ({
    materialId: 1,
    materialNo: 'KV100200',
    materialName: '机油滤清器 A型',
    franchiseeTypeName: '服务站',
    franchiseeName: '岚川服务站',
    storehouseName,
    abaFlag: false,
    inventory: 9,
    availableInventory: 9,
    sellPrice: 45,
  }))
  // Answers the list request with these records and leaves other requests unanswered by returning
  // undefined.
  intercept(url => (/getPartsInventoryList/.test(url) ? Response.json({ list, total: 2 }) : undefined))
  const page = await mountPage(index)
  await page.shows('× 1 =')
  await page.get('article [aria-label=增加]').trigger('click')
  await page.shows('× 2 =')
  // One match means that the second store still counts 1.
  expect(page.text().match(/× 2 =/g)).toHaveLength(1)
})
