/*
 * Plays the collecting side of terminal sales: a sale made from a service order, a change to
 * borrowed parts, a discount seen by headquarters, an offline payment up to its invoice, and a
 * payment by code. The steps go through the page as a user would take them, while
 * `backend.as(...)` prepares data or reads order numbers and results that the page doesn't give.
 * Each test signs in itself and starts from demo records, named through `demoSaleId` and its
 * siblings.
 */
import { getresetStorehouse } from '@/api/serviceStation/cost'
import { getConfirmPayPageInfo, gotoCostPay } from '@/api/serviceStation/payment'
import { terminalOrderDetail, terminalOrderList } from '@/api/serviceStation/terminalSales'
import { expect, spare, test, type Phone } from '@e2e/support'
import { cast } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { demoIntentionId, demoSaleId } from '@server/serviceStation/terminalSales/cast'

const seller = cast.stationManager
/**
 * Where several groups on the form offer the same answer, the last one is clicked, so the order of
 * the groups matters to the callers.
 */
const radio = (phone: Phone, name: string) =>
  phone.page.getByRole('radio', { name, exact: true }).last().click()

// The sale is prefilled from a completed service order. Two entries of the same part are put on
// that order first, and both must arrive in the sale.
test("a service order's parts are sold whole, although the first warehouse has none", async ({
  phone,
  backend,
}) => {
  const ask = backend.as(seller)
  const workOrderId = demoOrderId('completed')
  // The two requests differ in nothing but the fault, so a sale that merged or dropped equal parts
  // would show a wrong amount at the end.
  for (const faultPhenomenon of ['渗漏', '堵塞'])
    await ask(getresetStorehouse, {
      workOrderId,
      materialId: 2,
      materialStorehouseId: '',
      materialSourceType: 'TERMINAL_SELL',
      materialActualPrice: 60,
      maintainQuality: 1,
      repairType: 'REPLACE',
      faultPart: '滤清器',
      faultPhenomenon,
      qualityProblemFlag: 0,
      responsibleParty: '不定责',
      borrowIds: [],
      productCode: '',
      sn: '',
      entrustFlag: 0,
    })
  await phone.signIn(seller, '/serviceStation/terminalSales/create', { id: workOrderId, isDisable: 1 })
  await phone.pick('需求类型', '配件销售')
  await radio(phone, '停机')
  await phone.fill({ 详细地址: '货运大道208号' })
  await phone.pick('所在地区')
  await phone.pick('仓库', '岚川服务车库(600400M)')
  // Seeing the zero first gives the later check its meaning: the text must vanish because the
  // other warehouse was picked, not because it never showed.
  await expect(phone.text('最新可用库存：0')).toBeVisible()
  await phone.pick('仓库', '岚川配件库(600000M)')
  await expect(phone.text('最新可用库存：0')).toHaveCount(0)
  await radio(phone, '不需要')
  await phone.tap('保存')
  await phone.expectPage('/serviceStation/serviceOrder/franchiseDetail')
  // `as const` keeps the type of `busiType` at the literal 2; in a plain object it would widen to
  // `number`.
  const all = { busiType: 2 as const, subBusiTypeList: [], searchKey: '', statusList: [] }
  const { list } = await ask(terminalOrderList, { ...all, pageNum: 1, pageSize: 1 })
  // Two parts at 60 each make 120. The row is the first of a one-row page, so this relies on the
  // new sale leading the list.
  expect(list[0]).toMatchObject({ workOrderId, orderAmount: 120 })
})

// Switching to borrowed parts replaces where the parts come from, so the parts already on the sale
// no longer fit and one from the borrowed orders is added.
test('a saved sale is changed to borrowed parts', async ({ phone }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  await phone.signIn(seller, '/serviceStation/terminalSales/create', { id: demoSaleId('saved') })
  await radio(phone, '是')
  await phone.row('借件单').last().click()
  await phone.tap('全选')
  await phone.tap('确认 (2)')
  await expect(phone.text('已选2个借件单')).toBeVisible()
  await expect(phone.text('最新可用库存：0').first()).toBeVisible() // the sale's earlier parts aren't among the borrowed ones
  await phone.tap('添加配件')
  await phone.card('前制动片').last().click()
  // The closing button may read 确定, 确认 or 添加, and the search is kept to the dialog so that a
  // button of the page behind it can't match.
  await phone.button(/^确[定认]|^添加$/, phone.dialog()).click()
  await phone.tap('保存')
  await phone.expectPage('/serviceStation/terminalSales/sureBuy')
  await expect(phone.text('前制动片')).toBeVisible()
})

test('the factory opens a discount from its to-dos, and comes back to them', async ({ phone, backend }) => {
  const orderId = demoIntentionId('inApproval')
  // The number is read as the seller, because the to-dos are searched by order number and the demo
  // data is known here by id.
  const { orderNo } = await backend.as(seller)(terminalOrderDetail, { orderId })
  await phone.signIn(cast.headquarters, '/office/myTodo/index')
  await phone.search(orderNo)
  await phone.card(orderNo).click()
  await expect(phone.text('(审批中)')).toBeVisible()
  await phone.tap('返回')
  await phone.expectPage('/office/myTodo/index')
})

// Both the payment and the signature are first tried with something lacking, to see the refusal,
// and then completed on the same page without starting over.
test('an offline payment is settled with a receipt, signed for and invoiced', async ({ phone, backend }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  const orderId = demoSaleId('offline')
  await phone.signIn(seller, '/serviceStation/terminalSales/comfimPayWay', { orderId })
  await phone.row('上传支付凭证').click()
  await phone.addFromAlbum()
  await phone.tap('提交')
  // The receipt alone isn't enough: a payment flow has to be chosen as well before the form is
  // accepted.
  await phone.expectToast('付款流水不能为空')
  await phone.row('付款流水').click()
  await phone.card('配件货款').click()
  await phone.tap('确定')
  await phone.tap('提交')
  // The path is the same as before the submission, so this line alone doesn't prove success; the
  // way back to the list and the signing that follow do.
  await phone.expectPage('/serviceStation/terminalSales/comfimPayWay')
  await phone.tap('返回列表')
  await phone.expectPage('/serviceStation/terminalSales/index')

  const { orderNo } = await backend.as(seller)(terminalOrderDetail, { orderId })
  await phone.search(orderNo)
  await phone.text(orderNo).click()
  await phone.tap('确认签收')
  await phone.expectToast('请先上传附件')
  await phone.addFromAlbum()
  await phone.tap('确认签收')
  await phone.answer('确认签字完成？')
  await phone.expectToast('签收成功')
  await phone.tap('返回')
  // Looked for within the order's own card, since other orders in the list can carry the same
  // button.
  await phone.button('申请开票', phone.card(orderNo)).click()
  await phone.tap('确定')
  await phone.expectToast('开票成功')
  await phone.button('查看发票', phone.card(orderNo)).click()
  await expect(phone.text('caiwu@fleet.example.cn')).toBeVisible()
})

test('a cancellation that fails can be repeated, and a paid form asks for no money', async ({
  phone,
  backend,
  clock,
}) => {
  await phone.signIn(seller, '/serviceStation/servicePaymentOrder/index')
  // `times: 1` removes the route after one use, so the first cancellation gets the 400 and the
  // second reaches the server.
  await phone.page.route('**/*ancel*', route => route.fulfill({ status: 400, json: {} }), { times: 1 })
  await phone.button('取消支付', phone.card('对公转账').first()).click()
  // 取消支付 isn't tapped again between the rounds: the dialog must stay open after the failure for
  // its 确定 to be clicked a second time.
  for (const answer of ['取消失败', '取消成功']) {
    await phone.button('确定', phone.dialog()).click()
    await phone.expectToast(answer)
  }

  await phone.button('去支付', phone.card('周德明')).click()
  await phone.tap('确认支付')
  await expect(phone.page.getByAltText('付款二维码')).toBeVisible()
  const ask = backend.as(seller)
  // Two steps lead to the payment address: the sale's id gives the payment order, and that gives
  // the `tradeNo` at the end of the path.
  const { paymentOrderId } = await ask(getConfirmPayPageInfo, { busiId: demoSaleId('byCode'), busiType: 2 })
  const { data } = await ask(gotoCostPay, { orderId: paymentOrderId })
  // The request is sent from within the page, so the relative path resolves against the page's own
  // origin. The function runs in the browser and can't see variables of the test, which is why the
  // path is passed as an argument.
  await phone.page.evaluate(
    async path => (await fetch(path, { method: 'POST' })).ok,
    `/shopApiPrefix/share/web/pay/${data.tradeNo}`,
  )
  // The payment was made without touching the form, so the page is given three seconds of the
  // test's clock before it must have moved on.
  await clock.pass(3000)
  await phone.expectPage('/serviceStation/terminalSales/index')
  // Going back leads to the form of a sale that is paid by now, and it must offer the way to the
  // list.
  await phone.tap('返回')
  await expect(phone.button('返回列表')).toBeVisible()
})
