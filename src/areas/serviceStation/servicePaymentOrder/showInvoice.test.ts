/*
 * Checks that a page opened on a failed invoice catches up once a colleague has restarted it. The
 * page loads first, the colleague acts next, and only then does the user tap.
 */
import { expect, test } from 'vitest'
import { getInvoiceServiceDetail, recreateInvoice } from '@/api/serviceStation/invoice'
import { busiTypes } from '@/api/serviceStation/payment'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { person, signInAs } from '@server/testing'
import ShowInvoice from './showInvoice.vue'

test('an invoice that a colleague has begun again is shown as he has left it', async () => {
  await signInAs(cast.stationManager)
  const invoiced = { linkBusiId: demoSaleId('invoiceFailed'), busiType: busiTypes.sale }
  // Page queries carry strings, so the numeric id is converted here.
  const page = await mountPage(ShowInvoice, { id: String(invoiced.linkBusiId), busiType: '2' })
  await page.shows('批量开票异常')
  const colleague = person(cast.serviceAdvisor)
  const { batchRecordId } = await colleague(getInvoiceServiceDetail, invoiced)
  await colleague(recreateInvoice, { batchRecordId: batchRecordId! })
  await page.tap('重新开票')
  await page.shows('开票中')
  // A dialog that isn't inert counts as open, so none may be left over the new state.
  await expect.poll(() => page.find('.frame-dialog:not([inert])').exists()).toBe(false)
})
