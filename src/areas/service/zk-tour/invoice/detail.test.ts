import { expect, test } from 'vitest'
import { tourInvoiceApply, tourInvoiceList, tourStatuses } from '@/api/service/invoice'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { now, setClock } from '@server/core/clock'
import { signInAs } from '@server/testing'
import Detail from './detail.vue'

test('an invoice that was issued while its clerk looked at another app shows so', async () => {
  await signInAs(cast.factoryClerk)
  const { list } = await tourInvoiceList({ status: tourStatuses.toInvoice, pageNum: 1, pageSize: 1 })
  await tourInvoiceApply(list[0])
  const page = await mountPage(Detail, { id: String(list[0].id) })
  await expect.poll(() => page.text()).toContain('开票中')
  setClock(now() + 60_000)
  await switchApps()
  await expect.poll(() => page.text()).toContain('已开发票金额')
})
