import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { intercept, signInAs } from '@server/testing'
import Detail from './detail.vue'

test('an account for the payment that failed to load comes with another try', async () => {
  await signInAs(cast.stationManager)
  let failures = 0
  intercept(url =>
    url.includes('getPayInfo') && !failures++ ? new Response('{}', { status: 500 }) : undefined,
  )
  const page = await mountPage(Detail, { id: String(demoSaleId('byTransfer')) })
  await expect.poll(() => page.text()).toContain('部分内容未能加载')
  expect(page.text()).not.toContain('收款账户')
  await page.tap('重试')
  await expect.poll(() => page.text()).toContain('收款账户')
})
