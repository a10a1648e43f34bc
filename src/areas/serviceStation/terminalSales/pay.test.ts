import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { busiTypes } from '@/api/serviceStation/payment'
import { cancelTerminalOrder } from '@/api/serviceStation/terminalSales'
import { shownToast } from '@/runtime/feedback'
import { topPopup } from '@/runtime/popups'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { cancelPayment, openPayment, paymentOf, paymentOrders } from '@server/serviceStation/payment'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { intercept, person, signInAs } from '@server/testing'
import pay from './pay.vue'

test('a payment that a colleague has cancelled meanwhile can no longer be cancelled', async () => {
  await signInAs(cast.stationManager)
  const orderId = demoSaleId('byCode')
  const page = await mountPage(pay, { id: String(orderId), busiType: '2', optionStr: '{"tradeNo":"1"}' })
  await page.tap('取消本次支付')
  await page.get('textarea').setValue('重复下单')
  await person(cast.serviceAdvisor)(cancelTerminalOrder, { orderId, cancelReason: '重复' })
  await page.tap('确定')
  await page.shows('该订单已支付或已作废')
  await expect.poll(() => topPopup()).toBeUndefined()
})

test('whoever cancels the payment of a sale reads before that the sale ends with it', async () => {
  await signInAs(cast.stationManager)
  const ask = async (busiType: number, id: number) => {
    const page = await mountPage(pay, {
      id: String(id),
      busiType: String(busiType),
      optionStr: '{"tradeNo":"1"}',
    })
    await page.tap('取消本次支付')
    return page.text()
  }
  expect(await ask(busiTypes.sale, demoSaleId('byCode'))).toMatch(/销售单 \S+ 将整单作废/)
  expect(await ask(busiTypes.costs, demoOrderId('unpaid'))).not.toContain('作废')
})

test('of a sale that is paid in part, the page says how much the code takes', async () => {
  await signInAs(cast.stationManager)
  const orderId = demoSaleId('byCode')
  const { id, cents } = paymentOf(busiTypes.sale, orderId)!
  paymentOrders.update(id, { paidCents: cents - 12_300 })
  const page = await mountPage(pay, { id: String(orderId), busiType: '2', optionStr: '{"tradeNo":"1"}' })
  expect(page.text()).toContain('本次支付 ¥123.00')
})

test.each([
  ['', false],
  [', also after a try that never arrived', true],
])(
  'the code of a payment that a colleague has replaced by another is no longer shown, nor the sheet to cancel it%s',
  async (_, hasTried) => {
    await signInAs(cast.stationManager)
    const busiId = demoSaleId('byCode')
    const payment = paymentOf(busiTypes.sale, busiId)!
    const page = await mountPage(pay, { id: String(busiId), busiType: '2', optionStr: '{"tradeNo":"1"}' })
    expect(page.text()).toContain('支付剩余时间')
    await page.tap('取消本次支付')
    if (hasTried) {
      intercept(url => {
        if (url.includes(cancelTerminalOrder.path)) throw new TypeError('Failed to fetch')
      })
      await page.get('textarea').setValue('重复下单')
      await page.tap('确定')
      await page.shows('取消支付时报错')
    }
    cancelPayment(payment)
    openPayment({ ...payment, cents: 12_300 })
    await page.shows('已取消')
    expect(page.text()).not.toContain('支付剩余时间')
    await expect.poll(() => topPopup()).toBeUndefined()
  },
)

test('a bad line puts no notice over the code that the customer scans', async () => {
  await signInAs(cast.stationManager)
  const query = { id: String(demoSaleId('byCode')), busiType: '2', optionStr: '{"tradeNo":"1"}' }
  await mountPage(pay, query)
  shownToast.value = undefined // the message about the unknown trade
  let rounds = 0
  intercept(url => {
    if (url.includes('getConfirmPayPageInfo')) rounds++
    throw new TypeError('Failed to fetch')
  })
  await expect.poll(() => rounds).toBe(1)
  await flushPromises()
  expect(shownToast.value).toBeUndefined()
})
