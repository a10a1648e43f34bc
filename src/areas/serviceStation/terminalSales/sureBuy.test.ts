import { expect, test } from 'vitest'
import { mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { intercept, loseAnswer, signInAs } from '@server/testing'
import sureBuy from './sureBuy.vue'

test('a way of paying whose answer got lost is taken by the next tap', async () => {
  await signInAs(cast.stationManager)
  loseAnswer(/submitTerminalOrder/)
  const page = await mountPage(sureBuy, { id: String(demoSaleId('approved')) })
  await expect.poll(() => page.text()).toContain('去收款')
  await page.tap('去收款')
  await expect.poll(() => page.text()).toContain('线下支付')
  await page
    .findAll('[role=option]')
    .find(one => one.text() === '线下支付')!
    .trigger('click')
  await page.tap('确认')
  await expect.poll(() => page.text()).toContain('提交终端销售订单时报错')
  await page.tap('确认')
  await expect
    .poll(() => testRouter.currentRoute.value.path)
    .toBe('/serviceStation/terminalSales/comfimPayWay')
})

test('ways of paying that failed to load come with another try', async () => {
  await signInAs(cast.stationManager)
  let fails = true
  intercept(url => (fails && url.includes('pay_tools') ? new Response('{}', { status: 500 }) : undefined))
  const page = await mountPage(sureBuy, { id: String(demoSaleId('approved')) })
  await expect.poll(() => page.text()).toContain('去收款')
  await page.tap('去收款')
  await expect.poll(() => page.text()).toContain('加载失败')
  fails = false
  await page.tap('重试')
  await expect.poll(() => page.text()).toContain('线下支付')
})
