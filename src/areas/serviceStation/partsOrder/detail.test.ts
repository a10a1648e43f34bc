/*
 * Tests paying a parts order on credit, partly through the mounted detail page and partly through
 * direct API calls as the buyer. The page tests cover a failed request, a sum changed by the
 * seller and a voided order; the others cover codes, passwords, trade data and the credit limit.
 * begin and confirm carry out the steps of a payment: a business number first, then the signed
 * trade for it together with code and password. The buyer's available credit, read before and
 * after, shows whether anything was drawn.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { creditAccount } from '@/api/office/myWallet'
import * as api from '@/api/serviceStation/payment'
import { mountPage } from '@/testing/page'
import { password } from '@/utils/encrypt'
import { at, cast, demoPassword, orgs } from '@server/core/cast'
import { moveCredit } from '@server/office/wallet'
import { cancelPayment, openPayment, paymentOf, paymentOrders } from '@server/serviceStation/payment'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { http, intercept, lastPin, person, refused, signInAs } from '@server/testing'
import Detail from './detail.vue'

const buyer = at(cast.stationManager, orgs.socialStation)
const credit = async () => (await person(buyer)(creditAccount)).data!.availableCredit

test.each([
  ['the signed trade is refused', 'getPayInfoBySerial', false],
  ['the confirmation is refused', 'confirmCreditPay', false],
  ['the answer to the confirmation gets lost', 'confirmCreditPay', true],
])('a payment on credit goes through once, though %s at first', async (_, operation, isLost) => {
  await signInAs(buyer)
  // With 206.00 paid and 60.00 held, the page must ask for 1,000.00, and the credit must fall by
  // the same sum.
  paymentOrders.update(paymentOf(api.busiTypes.sale, demoSaleId('onCredit'))!.id, {
    paidCents: 20_600,
    heldCents: 6000,
  })
  // Only the first matching request fails. When the answer is to get lost, the request is still
  // passed on through http, so the server handles it although the page receives a 500.
  let fails = true
  intercept(async (url, call) => {
    if (!fails || !url.includes(operation)) return
    fails = false
    if (isLost) await http(url, call)
    return new Response('{}', { status: 500 })
  })
  const page = await mountPage(Detail, { orderId: String(demoSaleId('onCredit')), busiType: '2' })
  const said = () => page.get('[role=status]').text()
  const tap = async (name: string) => {
    await page
      .findAll('button')
      .findLast(one => one.text() === name)!
      .trigger('click')
    await flushPromises()
  }
  await page.shows('去支付')
  await tap('去支付')
  await page.shows('获取验证码')
  expect(page.text()).toContain('支付金额¥1,000.00')
  await tap('获取验证码')
  await expect.poll(said).toContain('验证码已发送')
  await page.get('[placeholder=请输入验证码]').setValue(await lastPin(''))
  await page.get('[placeholder=请输入支付密码]').setValue(demoPassword)

  const before = await credit()
  await tap('确认支付')
  // A failed confirmation leaves the user with a message and a second tap. A refused signed trade
  // gets neither here: the first tap has to end in success.
  if (operation === 'confirmCreditPay') {
    await expect.poll(said).toBe('操作失败：没有收到答复')
    await tap('确认支付')
  }
  await expect.poll(said).toBe('支付成功')
  // This holds for the lost answer as well, where the server has already handled the first
  // confirmation; a second booking would make the difference 2000.
  expect(before - (await credit())).toBe(1000)
})

test('whoever pays on credit reads the sum that his seller has changed meanwhile', async () => {
  await signInAs(buyer)
  const payment = paymentOf(api.busiTypes.sale, demoSaleId('onCredit'))!
  const page = await mountPage(Detail, { orderId: String(demoSaleId('onCredit')), busiType: '2' })
  await page.shows('去支付')
  // The payment is replaced while the page is already mounted, so the page must read the sum again
  // on the tap to show 226,600 cents as ¥2,266.00.
  cancelPayment(payment)
  openPayment({ ...payment, cents: 226_600 })
  await page.tap('去支付')
  await page.shows('支付金额¥2,266.00')
})

test('nobody is told where to send money for an order that was voided', async () => {
  await signInAs(buyer)
  const { id } = paymentOf(api.busiTypes.sale, demoSaleId('onCredit'))!
  const query = { orderId: String(demoSaleId('onCredit')), busiType: '2' }
  // Shows that the account is visible while the order is open; without this step the check for its
  // absence below would prove little.
  await (await mountPage(Detail, query)).shows('收款账户')
  paymentOrders.update(id, { status: api.paymentStatuses.cancelled })
  const page = await mountPage(Detail, query)
  await page.shows('已取消')
  expect(page.text()).not.toContain('收款账户')
})

async function begin() {
  const busiSn = await person(buyer)(api.getBusinessNo, {
    busiId: demoSaleId('onCredit'),
    busiType: api.busiTypes.sale,
  })
  return { busiSn, payChannel: 'CREDIT' as const }
}
/**
 * The changes are spread last, so a test can spoil one field and leave the others valid. Unless
 * replaced, the signed trade is fetched anew for each confirmation.
 */
const confirm = async (
  attempt: Awaited<ReturnType<typeof begin>>,
  changes: Partial<Parameters<typeof api.confirmCreditPay>[0]> = {},
) =>
  person(buyer)(api.confirmCreditPay, {
    ...attempt,
    smsCode: await lastPin(''),
    password: await password.MD5(demoPassword),
    tradeDataWithSign: await person(buyer)(api.getPayInfoBySerial, attempt),
    ...changes,
  })

test('a code still counts when its payer begins again, as after the end of the app', async () => {
  await person(buyer)(api.getVerificationCode, await begin())
  const before = await credit()
  // This second begin stands for the restarted app; the code was requested for the attempt before
  // it.
  await confirm(await begin())
  expect(await credit()).toBeLessThan(before)
})

test('no credit is drawn with a wrong code, with a wrong password, or for another sum than was shown', async () => {
  const attempt = await begin()
  await person(buyer)(api.getVerificationCode, attempt)
  const before = await credit()
  const shown = await person(buyer)(api.getPayInfoBySerial, attempt)
  await refused(confirm(attempt, { smsCode: '12345' }), /^验证码错误/)
  await refused(confirm(attempt, { password: await password.MD5('12345') }), /^支付密码错误/)
  await refused(confirm(attempt, { tradeDataWithSign: { ...shown, payAmount: 1 } }), /信息已变化/)
  expect(await credit()).toBe(before)
  // The three refusals haven't used up the attempt or its code, but success does: the same
  // confirmation is refused afterwards.
  await confirm(attempt)
  await refused(confirm(attempt), /已超时/)
})

test('nobody draws more credit than he has', async () => {
  const before = await credit()
  // A draw is a negative amount, here a hundredth more than the whole credit: with 500 available
  // it would be -500.01.
  const draw = () => moveCredit(orgs.socialStation.id, -before - 0.01, '授信支付')
  expect(draw).toThrow('授信额度不足')
  expect(await credit()).toBe(before)
})
