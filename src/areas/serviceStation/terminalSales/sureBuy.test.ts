import { expect, test } from 'vitest'
import { asCustomInfo } from '@/api/serviceStation/customer'
import { payWays } from '@/api/serviceStation/payment'
import { saleStatus, saveTerminalOrder, submitTerminalOrder } from '@/api/serviceStation/terminalSales'
import { mountPage, switchApps, testRouter } from '@/testing/page'
import { yuan } from '@/utils/money'
import { cast } from '@server/core/cast'
import { demoCustomer } from '@server/serviceStation/customers'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { sales } from '@server/serviceStation/terminalSales/sales'
import { breakDown, leaveNull, loseAnswer, person, signInAs } from '@server/testing'
import { payableOf, requestOf, type SaleDraft } from './form/draft'
import { draftOfOrder } from './form/opening'
import sureBuy from './sureBuy.vue'

/** Opens the choice of how a sale is paid. */
async function openPayWays(id: number) {
  const page = await mountPage(sureBuy, { id: String(id) })
  await page.tap('去收款')
  await page.shows('线下支付')
  return page
}

test.each([
  ['', async () => {}],
  [', also after a look at another app', switchApps],
])('a way of paying whose answer got lost is taken by the next tap%s', async (_, meanwhile) => {
  await signInAs(cast.stationManager)
  loseAnswer(/submitTerminalOrder/)
  const page = await openPayWays(demoSaleId('approved'))
  await page.choice('线下支付').trigger('click')
  await page.tap('确认')
  await page.shows('提交终端销售订单时报错')
  await meanwhile()
  await page.tap('确认')
  await expect
    .poll(() => testRouter.currentRoute.value.path)
    .toBe('/serviceStation/terminalSales/comfimPayWay')
})

test('a sale that a colleague has submitted meanwhile is refused once, and offers what follows', async () => {
  await signInAs(cast.stationManager)
  const id = demoSaleId('approved')
  const page = await openPayWays(id)
  await page.choice('线下支付').trigger('click')
  const payment = { orderId: id, invoiceFlag: 1, invoiceId: 0, payWay: payWays.byCode }
  await person(cast.engineer)(submitTerminalOrder, payment)
  await page.tap('确认')
  await page.shows('该订单已提交支付')
  await page.shows('扫码支付')
  await expect.poll(() => page.find('[role=listbox]').isVisible()).toBe(false)
})

test.each<[string, (draft: SaleDraft) => unknown, told: string, shown: (draft: SaleDraft) => string]>([
  [
    'another sum',
    draft => draft.lines[0].sellQuantity++,
    '请确认新的金额',
    draft => `应付金额${yuan(payableOf(draft))}`,
  ],
  [
    'another customer',
    ({ params }) => (params.crmInfo = asCustomInfo(demoCustomer(cast.stationManager.orgId, 'unlucky'))),
    '请核对',
    ({ params }) => `客户名称${params.crmInfo.companyName}`,
  ],
])(
  'a sale to which a colleague has given %s is not charged before the user has read that',
  async (_, change, told, shown) => {
    await signInAs(cast.stationManager)
    const id = demoSaleId('saved')
    sales.update(id, { discount: 1 }) // no discount, so that no customer needs an approval
    const page = await openPayWays(id)
    const draft = (await draftOfOrder(String(id)))!
    change(draft)
    await person(cast.engineer)(saveTerminalOrder, requestOf(draft))
    await page.choice('线下支付').trigger('click')
    await page.tap('确认')
    await page.shows(told)
    expect(page.text()).toContain(shown(draft))
    expect(sales.get(id)!.status).toBe(saleStatus.saved)
    await page.tap('确认')
    await expect.poll(() => sales.get(id)!.status).toBe(saleStatus.submitted)
  },
)

test('a sale to a person without an invoice can be charged once a colleague has named a company', async () => {
  await signInAs(cast.stationManager)
  const id = demoSaleId('saved')
  const company = requestOf((await draftOfOrder(String(id)))!)
  const { taxNo, ...customer } = sales.get(id)!.customer
  sales.update(id, { customer: { ...customer, taxNo: '', orgType: 'INDIVIDUAL' } })
  const page = await mountPage(sureBuy, { id: String(id) })
  await page.shows('是否开票')
  await page.choice('不需要').trigger('click')
  await person(cast.serviceAdvisor)(saveTerminalOrder, company)
  await page.tap('去收款')
  await page.choice('线下支付').trigger('click')
  await page.tap('确认')
  await expect.poll(() => sales.get(id)).toMatchObject({ status: saleStatus.submitted, customer: { taxNo } })
})

test('ways of paying that failed to load come with another try', async () => {
  await signInAs(cast.stationManager)
  const recover = breakDown(/pay_tools/)
  const page = await mountPage(sureBuy, { id: String(demoSaleId('approved')) })
  await page.tap('去收款')
  await page.shows('加载失败')
  recover()
  await page.tap('重试')
  await page.shows('线下支付')
})

test('a sale is yet to be paid, and goes to nobody else, where a server writes null for both', async () => {
  await signInAs(cast.stationManager)
  leaveNull('payWay', 'receiver', 'receiverPhone')
  const page = await mountPage(sureBuy, { id: String(demoSaleId('approved')) })
  await page.shows('去收款')
  expect(page.text()).not.toContain('扫码支付') // offered once a way is chosen
  expect(page.text()).not.toContain('null')
})
