/*
 * Exercises the payment page for a sale or for the costs of a service order, mounted against the
 * demo server. Each test signs a person in before the page is mounted, then works through its
 * buttons and rows or through the payment API. The outcome is read from the page, from the API or
 * from the server's own sale records.
 */
import { expect, test } from 'vitest'
import {
  addPaymentVoucher,
  busiTypes,
  changePaymentWay,
  getConfirmPayPageInfo,
  payWays,
} from '@/api/serviceStation/payment'
import { saveReceiptVoucher } from '@/api/serviceStation/receiptVoucher'
import { saleStatus } from '@/api/serviceStation/terminalSales'
import VoucherSheet from '@/areas/serviceStation/components/VoucherSheet.vue'
import DateRow from '@/kit/form/DateRow.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { mountPage, type Page } from '@/testing/page'
import { yuan } from '@/utils/money'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { bankFlows, type BankFlow } from '@server/serviceStation/payment/flows'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { sales } from '@server/serviceStation/terminalSales/sales'
import { person, signInAs } from '@server/testing'
import comfimPayWay from './comfimPayWay.vue'

const { stationManager, headquarters } = cast

test("whoever opens a payment sees that somebody else's transfer for it is being decided", async () => {
  await signInAs(stationManager)
  const orderId = demoSaleId('byTransfer')
  const business = { busiId: orderId, busiType: busiTypes.sale }
  const { paymentOrderId, actualAmount } = await getConfirmPayPageInfo(business)
  // The sale's id is enough here; the costs test below also has to pass a busiType.
  const open = () => mountPage(comfimPayWay, { orderId: String(orderId) })
  const page = await open()
  await page.shows('已付金额')
  expect(page.text()).not.toContain('审批中金额')
  await saveReceiptVoucher({
    paymentOrderId,
    statementCode: bankFlows.only({ orgId: stationManager.orgId, bankAccountName: '陈国强' }).statementCode,
    voucherFileUrl: demoPhoto('凭证'),
    thirdFileUrl: demoPhoto('付款函'),
    remark: '',
  })
  // The voucher was saved through the API, not through the first page, so the page is mounted
  // afresh to read the pending state. The whole actualAmount is then under decision.
  const again = await open()
  await again.shows(new RegExp(`审批中金额\\s*${yuan(actualAmount)}`))
  expect(again.texts('button')).not.toContain('确认支付')
})

const isBooked = true
// Each row gives the user, the way of payment and the exact buttons in their order. For a transfer
// the station manager loses 取消支付 once a voucher is booked, while headquarters can only return to
// the list.
test.each([
  [stationManager, payWays.transfer, ['更改', '取消支付', '确认支付']],
  [stationManager, payWays.transfer, ['更改', '确认支付'], isBooked],
  [headquarters, payWays.transfer, ['返回列表']],
  [headquarters, payWays.byCode, ['确认支付']],
])("a station's payment offers $name only $2", async (user, payWay, offered, booked?) => {
  const business = { busiId: demoOrderId('unpaid'), busiType: busiTypes.costs }
  const manager = person(stationManager)
  await manager(changePaymentWay, { ...business, payWay })
  if (booked) {
    const { paymentOrderId } = await manager(getConfirmPayPageInfo, business)
    // The flow has to match the transAmt sent below: 30,000 cents / 100 = 300.
    const [flow] = bankFlows.all(one => one.cents === 30_000)
    const url = demoPhoto('回单')
    const attachUrlList = [{ url, urlKey: '' }]
    await manager(addPaymentVoucher, {
      ...flow,
      paymentOrderId,
      transAmt: '300',
      attachUrlList,
      voucherUrl: url,
    })
  }
  await signInAs(user)
  const page = await mountPage(comfimPayWay, {
    orderId: String(business.busiId),
    busiType: String(business.busiType),
  })
  const known = ['更改', '取消支付', '确认支付', '返回列表']
  const buttons = () => page.texts('button').filter(text => known.includes(text))
  await expect.poll(buttons).toEqual(offered)
})

test('a sale is paid in another way, or not at all', async () => {
  await signInAs(stationManager)
  const busiId = demoSaleId('byTransfer')
  const page = await mountPage(comfimPayWay, { orderId: String(busiId) })
  await page.tap('更改')
  await page.choice('扫码支付').trigger('click')
  await page.tap('确认')
  const payment = () => getConfirmPayPageInfo({ busiId, busiType: busiTypes.sale })
  // The new way of payment is read back from the server first, so that the cancellation below
  // applies to the changed payment.
  await expect.poll(async () => (await payment()).payWay).toBe(payWays.byCode)
  await page.tap('取消支付')
  await page.tap('确定')
  await page.shows('取消成功')
  expect(sales.get(busiId)!.status).toBe(saleStatus.saved)
})

/** Opens the sheet for a transfer's receipt, and enters the transfer's data. */
async function enterReceipt(page: Page, flow: BankFlow) {
  await page.row('上传支付凭证').trigger('click')
  // The keys are the captions by which the rows are found. The amount is typed in yuan, so 30,000
  // cents become "300".
  const entered = {
    账号名称: flow.bankAccountName,
    支付账户: flow.bankAccountNo,
    支付金额: String(flow.cents / 100),
  }
  for (const [label, text] of Object.entries(entered)) await page.row(label).get('input').setValue(text)
  const sheet = page.getComponent(VoucherSheet)
  sheet.getComponent(DateRow).vm.$emit('update:modelValue', flow.transDate)
  // The array is changed in place because the sheet holds this very object; assigning a new one
  // would change only the local variable.
  const photos = sheet.getComponent(PhotoGrid).props('photos')!
  photos.splice(0, 1, { url: demoPhoto('回单') })
}

test('what is entered from the receipt of a transfer pays the sale', async () => {
  await signInAs(stationManager)
  const busiId = demoSaleId('byTransfer')
  const { orgId, customer } = sales.get(busiId)!
  const page = await mountPage(comfimPayWay, { orderId: String(busiId) })
  // The flow is picked by the sale's own organisation and customer, so the receipt entered belongs
  // to this buyer.
  await enterReceipt(page, bankFlows.only({ orgId, bankAccountName: customer.customerName }))
  await page.tap('提交')
  await expect.poll(() => sales.get(busiId)!.status).toBe(saleStatus.paid)
})
