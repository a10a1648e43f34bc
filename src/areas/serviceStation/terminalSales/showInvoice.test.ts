import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { signInAs } from '@server/testing'
import ShowInvoice from './showInvoice.vue'

test('an invoice that was begun again shows its state, and no longer offers it', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(ShowInvoice, { id: String(demoSaleId('invoiceFailed')) })
  await page.shows('开票失败')
  expect(page.texts('h2')).toContain('增值税普通发票')
  await page.tap('重新开票')
  await page.shows('开票中')
  expect(page.texts('button')).not.toContain('重新开票')
})
