import { expect, test } from 'vitest'
import { busiTypes } from '@/api/serviceStation/payment'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { cancelPayment, openPayment, paymentOf } from '@server/serviceStation/payment'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { payAsCustomer } from '@server/serviceStation/testing'
import { signInAs } from '@server/testing'
import share from './share.vue'

test('whoever comes back to a shared order finds its present code, and that it was paid', async () => {
  await signInAs(cast.stationManager)
  const orderId = demoSaleId('byCode')
  const payment = () => paymentOf(busiTypes.sale, orderId)!
  const page = await mountPage(share, { orderId: String(orderId), busiType: '2' })
  const code = () => page.get('img').attributes('src')
  await expect.poll(() => page.find('img').exists()).toBe(true)
  const former = code()
  await switchApps(() => {
    const cancelled = payment()
    cancelPayment(cancelled)
    openPayment(cancelled)
  })
  await expect.poll(code).not.toBe(former)

  await switchApps(() => payAsCustomer(payment().tradeNo))
  await page.shows('已支付')
})
