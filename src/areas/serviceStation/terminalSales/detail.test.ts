/*
 * Checks what the page of a terminal sale shows and offers, using the demo sales of the test
 * server. A test signs in a member of the cast, brings a sale into the state it needs, through the
 * API functions or by writing to `sales` directly, and then mounts the page and waits for a text.
 * Failures and interceptions are set up before the step whose requests they concern. Where a text
 * must be absent, the test first waits for something that proves the page has loaded or the answer
 * has come.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import {
  cancelTerminalOrder,
  saveTerminalOrder,
  saveReturnBusiOrder,
  saveTerminalOrderDraft,
  terminalOrderDetail,
} from '@/api/serviceStation/terminalSales'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { sales } from '@server/serviceStation/terminalSales/sales'
import { breakDown, decideApproval, http, intercept, person, signInAs } from '@server/testing'
import Payment from './comfimPayWay.vue'
import Create from './create.vue'
import Detail from './detail.vue'
import { requestOf } from './form/draft'
import { draftOfOrder } from './form/opening'
import List from './index.vue'
import { actionsOn } from './sale'

test('an account for the payment that failed to load comes with another try', async () => {
  await signInAs(cast.stationManager)
  // The failure has to be used up by the first request, or the tap on 重试 could not bring the
  // account.
  breakDown(/getPayInfo/, 1)
  const page = await mountPage(Detail, { id: String(demoSaleId('byTransfer')) })
  await page.shows('部分内容未能加载')
  expect(page.text()).not.toContain('收款账户')
  await page.tap('重试')
  await page.shows('收款账户')
})

test('the copied account for a payment names each of its values', async () => {
  await signInAs(cast.stationManager)
  const writeText = vi.spyOn(navigator.clipboard, 'writeText')
  const page = await mountPage(Detail, { id: String(demoSaleId('byTransfer')) })
  await page.shows('收款账户')
  await page.tap('复制账户')
  await page.shows('复制成功')
  // Without the `m` flag, `^` and `$` hold for the whole text, and `.` stops at a line break. So
  // exactly four lines pass, in this order, each with something after its label.
  expect(writeText.mock.lastCall![0]).toMatch(
    /^收款方账号: .+\n收款方姓名: .+\n收款方开户行: .+\n联行号: .+$/,
  )
})

test('whoever reads a sale can call its customer, as in the list', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(Detail, { id: String(demoSaleId('saved')) })
  await page.shows(/联系人\S+ 1\d{10} 联系他/)
})

test.each([
  ['page', Detail],
  ['form', Create],
])(
  "a sale's expected day shows without a time on its %s, also where the server sends one",
  async (_, view) => {
    await signInAs(cast.stationManager)
    const id = demoSaleId('saved')
    const { terms } = sales.get(id)!
    // The other terms are copied along because the update hands over a whole `terms` object, not
    // the date alone.
    sales.update(id, { terms: { ...terms, expectReceiveDate: '2030-01-02 00:00:00' } })
    const page = await mountPage(view, { id: String(id) })
    // The lookahead refuses a space after the day, which is how `2030-01-02 00:00:00` would go on.
    await page.shows(/期望到货日期\s*2030-01-02(?! )/)
  },
)

test('a voided sale tells why', async () => {
  await signInAs(cast.stationManager)
  const orderId = demoSaleId('saved')
  await cancelTerminalOrder({ orderId, cancelReason: '客户重复下单' })
  const page = await mountPage(Detail, { id: String(orderId) })
  await page.shows('客户重复下单')
})

// The same return is read on three pages that differ in their query: the list needs none, the sale
// takes `id` and the payment takes `orderId`.
test.each([
  ['list of sales', List, () => ({})],
  ['sale', Detail, (id: string) => ({ id })],
  ['payment', Payment, (orderId: string) => ({ orderId })],
])('the %s tells how much came back for returned parts', async (_, view, query) => {
  await signInAs(cast.stationManager)
  const saleId = demoSaleId('paid')
  const [{ materialId }] = sales.get(saleId)!.lines
  const returnItemPhotos = { attachCode: '', attachName: '', attachUrlList: [demoPhoto('配件')] }
  await saveReturnBusiOrder({
    busiPurchaseOrderId: saleId,
    retReasonOption: '配件销售错误',
    retReason: '型号不符',
    operateType: 'COMMIT',
    materialList: [{ materialId, materialName: '', quantity: 1, returnItemPhotos }],
  })
  const page = await mountPage(view, query(String(saleId)))
  // Waits for the order number first, since a page that is still loading has no 退款金额 either and
  // would pass the next check for the wrong reason.
  await page.shows(sales.get(saleId)!.orderNo)
  expect(page.text()).not.toContain('退款金额')
  // The refund is expected only from here on: a return that is committed but not yet approved must
  // not show a sum.
  decideApproval('终端销售退货')
  const { refundAmount } = await terminalOrderDetail({ orderId: saleId })
  const after = await mountPage(view, query(String(saleId)))
  // The sum is looked for with two decimals, so a refund of 80 has to read 80.00.
  await after.shows(new RegExp(`退款金额.*${refundAmount!.toFixed(2)}`))
})

test('a sale can be taken back from its approval', async () => {
  await signInAs(cast.stationManager)
  const id = String(demoSaleId('saved'))
  const draft = (await draftOfOrder(id))!
  // A rate of 7 on the scale of ten stands for a fraction of 0.7. Saved with it, the sale is
  // expected to wait for approval.
  Object.assign(draft.discount, { mode: 'byRate', rate: 7 })
  await saveTerminalOrder(requestOf(draft))
  const page = await mountPage(Detail, { id })
  await page.shows('(审批中)')
  await page.tap('撤回')
  await page.tap('确定')
  await page.shows('撤回成功')
  await page.shows('编辑')
})

test('whoever was asked for the approval of a sale reads it without a complaint once it waits for its payment', async () => {
  // The approval is borrowed from another sale: it is transferred to the clerk, and its `auditId`
  // is then put on the sale that waits for payment. That makes the clerk someone who was asked
  // about this sale.
  const { auditId, orderNo } = sales.find(one => Boolean(one.auditId))!
  const targetDomainAccount = person(cast.factoryClerk).member.domainAccount
  decideApproval(orderNo, 'transfer', { targetDomainAccount })
  const id = demoSaleId('byTransfer')
  sales.update(id, { auditId })
  await signInAs(cast.factoryClerk)
  let answers = 0
  // Counts answers, not requests, so that the poll below ends only when the server has replied.
  // Other addresses get no result here and take their usual way.
  intercept(async (url, call) => {
    if (!url.includes('getPayInfo')) return
    const answer = await http(url, call)
    answers++
    return answer
  })
  const page = await mountPage(Detail, { id: String(id) })
  await expect.poll(() => answers).toBe(1)
  // Gives the page time to act on the answer; a complaint that appears a moment later would
  // otherwise be missed.
  await flushPromises()
  expect(page.text()).toContain('待收款')
  expect(page.text()).not.toMatch(/收款账户|未能加载|权限/)
})

test('whoever sends the parts of a sale reads by when they are expected', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(Detail, { id: String(demoSaleId('byTransfer')) })
  expect(page.text()).toMatch(/期望到货日期\s*\d{4}-\d{2}-\d{2}/)
})

test('a sale tells how many of its parts have come back', async () => {
  await signInAs(cast.serviceAdvisor)
  const id = demoSaleId('paid')
  const shown = async () => (await mountPage(Detail, { id: String(id) })).text()
  expect(await shown()).not.toContain('已退货')
  // Marks each line as returned in full, so the text must carry the whole quantity of the first
  // line.
  sales.update(id, { lines: sales.get(id)!.lines.map(line => ({ ...line, returned: line.quantity })) })
  expect(await shown()).toContain(`已退货 ${sales.get(id)!.lines[0].quantity}`)
})

test('a sale is submitted as a colleague has changed it meanwhile', async () => {
  await signInAs(cast.stationManager)
  const id = String(demoSaleId('saved'))
  const page = await mountPage(Detail, { id })
  await page.shows('提交')
  // Plays the colleague: the open page has already loaded the sale when the quantity is changed on
  // the server.
  const draft = (await draftOfOrder(id))!
  draft.lines[0].sellQuantity = 1
  await saveTerminalOrderDraft(requestOf(draft))
  let isSaved = false
  intercept(async (url, call) => {
    // Addresses with `Sure` are passed over, so that `isSaved` turns true only once the save
    // itself has been answered.
    if (!url.includes('saveTerminalOrder') || url.includes('Sure')) return
    const answer = await http(url, call)
    isSaved = true
    return answer
  })
  await page.tap('提交')
  await expect.poll(() => isSaved).toBe(true)
  // Reads the sale back from the server. A page that sent the lines it had loaded would have
  // undone the colleague's 1.
  expect((await draftOfOrder(id))!.lines[0].sellQuantity).toBe(1)
})

test('an invoice is offered of what was paid for, not of a gift', async () => {
  await signInAs(cast.stationManager)
  const order = await terminalOrderDetail({ orderId: demoSaleId('paid') })
  // Both orders are alike except for `payAmount`, so the sum alone decides whether 申请开票 is among
  // the actions.
  const isOffered = (payAmount: number) => actionsOn({ ...order, payAmount }).includes('申请开票')
  expect([order.payAmount, 0].map(isOffered)).toEqual([true, false])
})
