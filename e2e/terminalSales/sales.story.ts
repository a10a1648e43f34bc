/*
 * Follows terminal sales and the payments around them from the counter to the books: selling and
 * paying by code, approvals, contracts, transfers, invoices, returns, coupons and credit. A story
 * acts on the page, lets `backend.decide` settle approvals, and asks the API afterwards whether
 * the server holds what the page claimed. Where a customer takes part, `otherPhone` gives a second
 * device whose actions must show up on the first. The tests share a few constants and demo ids but
 * no variable state.
 */
import { creditAccount } from '@/api/office/myWallet'
import { getActiveOrderDetail } from '@/api/serviceStation/activeOrder'
import { invoiceFlags } from '@/api/serviceStation/customer'
import { getPaymentList, getPayInfo, gotoCostPay } from '@/api/serviceStation/payment'
import { getPaymentRecordList } from '@/api/serviceStation/receiptVoucher'
import { expect, spare, test, type Phone } from '@e2e/support'
import { at, cast, demoPassword, orgs } from '@server/core/cast'
import { demoIntentionId, demoSaleId } from '@server/serviceStation/terminalSales/cast'

const seller = cast.stationManager
const firstPage = { pageNum: 1, pageSize: 50 }
/**
 * `exact` keeps a short name such as 个人 from also matching a longer label that contains it.
 */
const radio = (phone: Phone, name: string) =>
  phone.page.getByRole('radio', { name, exact: true }).last().click()

test('a station sells a part, and the customer pays by code', async ({ phone, backend, otherPhone }) => {
  await phone.signIn(seller, '/serviceStation/terminalSales/index')
  await phone.tap('新建销售单')
  await phone.tap('添加配件')
  // Parts can't be added before a warehouse is chosen, so the first try must be turned away; the
  // same tap works once the warehouse is picked below.
  await phone.expectToast('请先选择仓库')
  await phone.fill({ 联系人: '钱卫东', 联系电话: '13705710022', 详细地址: '货运大道208号' })
  await phone.pick('需求类型', '配件销售')
  await radio(phone, '停机')
  await phone.pick('所在地区')
  await phone.pick('仓库')
  await phone.tap('添加配件')
  await phone.card('机油滤清器 A型').click()
  await phone.button(/^确[定认]|^添加$/, phone.dialog()).click()
  await radio(phone, '不需要')
  await phone.tap('保存')
  await phone.expectPage('/serviceStation/terminalSales/sureBuy')
  await phone.tap('去收款')
  await phone.tap('确认')
  await phone.expectToast('请选择支付方式')
  await phone.page.getByRole('option', { name: '扫码支付' }).click()
  await phone.tap('确认')
  await phone.tap('确认支付')
  await expect(phone.page.getByAltText('付款二维码')).toBeVisible()

  const ask = backend.as(seller)
  // The customer's name serves as the search term. Expecting one row makes sure that `list[0]`
  // below is the payment of this sale and not of another.
  const { list } = await ask(getPaymentList, { linkBusiNo: '钱卫东', status: 100, ...firstPage })
  expect(list).toHaveLength(1)
  const { data } = await ask(gotoCostPay, { orderId: list[0].id })
  // The code itself isn't scanned: its address is built from `tradeNo` and opened on a second
  // phone, while the first goes on showing the code.
  const payer = await otherPhone(cast.serviceAdvisor)
  await payer.page.goto(`/shopApiPrefix/share/web/pay/${data.tradeNo}`)
  // The message shows only for a moment, so this check runs in the page, which is faster.
  const told = phone.page.waitForFunction(() => document.body.textContent.includes('支付成功，即将跳转'))
  // The watch above is started without `await` before this tap. Awaited at once it would block the
  // payment it waits for, and started afterwards it could miss the message.
  await payer.tap(/^支付/)
  await expect(payer.text('已支付')).toBeVisible()
  await told
  await phone.expectPage('/serviceStation/terminalSales/index')
  await expect(phone.card('钱卫东').first()).toContainText('已支付')
})

// A reduction of 100 sends the sale to approval, and until that is decided the button for
// collecting money must be absent. A rejection makes the sale editable again.
test('an intention with a big reduction waits for its approval', async ({ phone, backend }) => {
  await phone.signIn(seller, '/serviceStation/terminalSales/create', {
    intentionOrderId: demoIntentionId('toManager'),
    channel: 'partOnline',
  })
  await radio(phone, '紧急')
  await radio(phone, '不需要')
  await phone.pick('折扣', '自定义优惠')
  await phone.fill({ '优惠金额（元）': 100 })
  await phone.tap('保存')
  await expect(phone.text('(审批中)')).toBeVisible()
  // Comes after the approval state is visible, because a count of zero would also be met by a page
  // that hasn't loaded.
  await expect(phone.button('去收款')).toHaveCount(0)
  await backend.decide('终端销售', 'reject')
  await phone.open('/serviceStation/terminalSales/index')
  await expect(phone.button('编辑', phone.card('(已驳回)').first())).toBeVisible()
})

test('a contract bounds the quantities of its parts', async ({ phone }) => {
  await phone.signIn(seller, '/serviceStation/terminalSales/create')
  await phone.pick('需求类型', '合同销售')
  await phone.row('合同').first().click()
  await phone.card('90%').click()
  await phone.tap('导入合同配件')
  for (const name of ['机油滤清器', '前制动片']) await phone.page.getByRole('checkbox', { name }).click()
  await phone.tap('导入（已选 2）')
  const quantity = phone.field('销售数量').first()
  await quantity.fill('7')
  // The quantity is checked when the field loses focus, so without the blur no message would
  // appear.
  await quantity.blur()
  await phone.answer('销售数量不能大于本次最大可执行数量')
  // The 7 typed above exceeds what the contract still allows for this part, and after the message
  // the field holds 3 instead.
  await expect(quantity).toHaveValue('3')
  await radio(phone, '储备')
  await phone.pick('仓库')
  await phone.tap('保存')
  await phone.expectPage('/serviceStation/terminalSales/sureBuy')
})

// The orders are submitted one request at a time, and a failure stops the row. The test breaks one
// request before the server and one after it, and in the end each of the three orders must be
// settled exactly once.
test("somebody else's transfer settles three orders, although one fails at first, and then its answer", async ({
  phone,
  backend,
}) => {
  spare('restart', 'what is ticked in a list is ticked again')
  spare('lost', 'loses an answer itself')
  test.skip(
    Boolean(process.env.KORVEL_PLAIN),
    'loses an answer, and plain servers take what comes again for new',
  )
  spare('away', 'whoever comes back needs no other try')
  const { list } = await backend.as(seller)(getPaymentRecordList, {
    opBankAccountName: '陈国强',
    ...firstPage,
  })
  // Identifies the transfer throughout the test: its card is chosen by this code, and later its
  // used records are opened by it.
  const { statementCode } = list![0]
  await phone.signIn(seller, '/serviceStation/terminalSales/receiptVoucher/paymentRecordList')
  await phone.card(statementCode).click()
  await phone.tap('确定')
  await phone.tap('选择订单')
  await phone.search('XS')
  await phone.text('全选').click()
  await phone.tap('确定（3）')
  await phone.addFromAlbum()
  await phone.tap('提交')
  await phone.expectToast('请上传三方付款函')
  // The first photo went in as the receipt; a payer other than the customer needs a letter too,
  // and its button is the last one.
  await phone.addFromAlbum(phone.button('添加照片').last())
  // Counts requests over all three submissions. The first tap sends 1 and 2, the second sends 3,
  // and the third sends 4 and 5, with 2, 3 and 4 concerning the same order.
  let sent = 0
  await phone.page.route('**/submit-voucher', async route => {
    sent++
    // The second request never reaches the server, so its order remains unsettled and the third
    // order isn't tried.
    if (sent === 2) return route.fulfill({ status: 400, json: { message: '系统繁忙' } })
    // Requests 1, 4 and 5 go through to the server as usual.
    if (sent !== 3) return route.fallback()
    // The server handles the third request in full, and then the connection is cut. The page has
    // to take it for a failure although the order is settled.
    await route.fetch()
    await route.abort()
  })
  await phone.tap('提交')
  // One order is done, one has failed and one wasn't tried; the message counts the first and the
  // last of these.
  await phone.answer('已成功1个订单，剩余1个订单未提交')
  await phone.tap('提交')
  // None has succeeded as far as the page knows, since the answer was lost, and the third order is
  // still waiting.
  await phone.answer('已成功0个订单，剩余1个订单未提交')
  await phone.tap('提交')
  // The two orders are the repeated one and the one not tried before. The server must recognise
  // the repeated one instead of settling it again.
  await phone.expectToast('批量解款成功，共提交2个订单')
  await phone.button('已使用记录', phone.card(statementCode).filter({ hasText: '已使用记录' })).click()
  // Three records for three orders: a fourth would mean that the request with the lost answer was
  // booked twice.
  await expect(phone.text(/^解款记录\d/)).toHaveCount(3)
  await backend.decide('三方付款')
  const { flowList } = await backend.as(seller)(getPayInfo, { busiId: demoSaleId('offline'), busiType: 2 })
  expect(flowList).toHaveLength(1)
})

// The button on a row must invoice that row alone and leave the ticked rows out.
test('one row is invoiced alone while others are ticked', async ({ phone, backend }) => {
  await phone.signIn(seller, '/serviceStation/servicePaymentOrder/index')
  await phone.tab('已支付').click()
  await phone.search('XS')
  const boxes = phone.card('有限公司').getByRole('checkbox')
  await boxes.nth(0).click()
  await boxes.nth(1).click()
  // Rows of different customers can't be ticked together, so this tick is refused while the two
  // earlier ones stay.
  await phone.card('周德明').getByRole('checkbox').click()
  await phone.expectToast('请选择相同客户名称的订单')
  await phone.button('申请开票', phone.card('周德明')).click()
  await phone.fill({ 电子邮箱: 'zhou@mail.cn' })
  await phone.tap('确定')
  await phone.expectToast('开票成功')
  // The empty search term and a page of 50 are meant to bring in the other rows too, so that one
  // invoiced by mistake would be seen.
  const { list } = await backend.as(seller)(getPaymentList, { linkBusiNo: '', ...firstPage })
  const invoiced = list.filter(row => row.invoiceFlag === invoiceFlags.requested).map(row => row.linkBusiId)
  // Two of the ids were requested in the demo data before. The right side isn't sorted, and
  // `sort()` without a comparator goes by text, so the demo ids must rise as text in the order
  // written here.
  expect(invoiced.sort()).toEqual(
    (['invoiced', 'invoiceFailed', 'paidByPerson'] as const).map(name => demoSaleId(name)),
  )
  await phone.expectPage('/serviceStation/servicePaymentOrder/showInvoice')
})

test('a new tour order gets its invoice', async ({ phone, clock }) => {
  spare('lost', 'the page shows the order that is there by then, and asks')
  spare('restart', 'the phone keeps no identity number')
  await phone.signIn(cast.headquarters, '/service/zk-tour/invoice/list')
  await phone.tap('新建开票订单')
  await phone.fill({ 客户姓名: '罗文', 联系电话: '13705710055', 支付金额: 600 })
  await phone.pick('支付日期')
  await phone.addFromAlbum()
  await radio(phone, '个人')
  await phone.pick('发票内容')
  await phone.fill({ 证件号码: '330106198503120018', 电子邮箱: 'luo@mail.cn' })
  await phone.tap('确 定')
  await phone.button('申请开票', phone.card('罗文')).click()
  await phone.answer('请联系财务部开票')
  await phone.expectToast('操作成功！')
  // The invoice is looked for eleven seconds later by the test's clock, not straight after the
  // request.
  await clock.pass(11_000)
  await phone.button('查看发票', phone.card('罗文')).click()
  await expect(phone.text('已开发票金额：￥600')).toBeVisible()
})

test('a return needs photos, and is refunded once approved', async ({ phone, backend }) => {
  await phone.signIn(seller, '/serviceStation/terminalSales/index')
  // Opened after the list, to which the page must return once the form is submitted.
  await phone.open('/serviceStation/terminalSales/returnOrder/create', {
    busiPurchaseOrderId: demoSaleId('paid'),
  })
  await phone.row('退货原因').click()
  await phone.field('请输入退货原因').fill('型号不符')
  await phone.row('退货原因').last().click()
  await phone.choose('配件销售错误')
  await phone.tap('确认')
  // The button stays disabled although reason and type are filled in: the photos are still
  // lacking.
  await expect(phone.button('提交')).toBeDisabled()
  // Counts on the first place keeping its button after its photo is added; otherwise index 1 would
  // no longer mean the second place.
  for (const place of [0, 1]) await phone.addFromAlbum(phone.button('添加照片').nth(place))
  await phone.tap('提交')
  await phone.expectPage('/serviceStation/terminalSales/index')
  await backend.decide('终端销售退货')
  const { list } = await backend.as(seller)(getPaymentList, { linkBusiNo: '', status: 130, ...firstPage })
  // Comparing the whole list shows that this sale has the status and that no other one was
  // refunded along with it.
  expect(list.map(row => row.linkBusiId)).toEqual([demoSaleId('paid')])
})

test('coupons are bound, and the customer consents', async ({ phone, backend, otherPhone }) => {
  await phone.signIn(seller, '/serviceStation/activeOrder/index')
  await phone.tap('绑定')
  await phone.expectPage('/serviceStation/activeOrder/bindVin')
  const { couponOrderItemDTOList } = await backend.as(seller)(getActiveOrderDetail, { id: 900 })
  // Binds one vehicle per issued coupon. Waiting for the number to show on the page keeps the next
  // round from tapping 绑定 before the last one is finished.
  for (const { refVin } of couponOrderItemDTOList[0].couponIssueDTOList) {
    await phone.tap('绑定')
    await phone.fill({ 车架号: refVin! })
    await phone.tap('确认')
    await phone.expectToast('绑定成功')
    await expect(phone.text(`车架号：${refVin}`)).toBeVisible()
  }
  // The customer's link is taken from the first message of the outbox, so the message sent after
  // the binding must stand in front.
  const [{ text }] = await (await backend.open('outbox.json')).json()
  const customer = await otherPhone(cast.serviceAdvisor)
  await customer.page.goto(text.match(/http\S+/)[0])
  await customer.tap('确认订单')
  await expect(customer.text('待支付')).toBeVisible()
  // Goes on with another order, 904, to reach the payment; the one just bound remains as the
  // customer left it.
  await phone.open('/serviceStation/activeOrder/detail', { id: 904 })
  await phone.tap('选择支付方式')
  await phone.page.getByRole('option', { name: '对公转账' }).click()
  await phone.tap('确认支付')
  await phone.expectPage('/serviceStation/activeOrder/confirmPay')
  await phone.tap('确认支付')
  await phone.expectToast('支付成功')
})

test('a station pays another on credit', async ({ phone, backend }) => {
  spare('lost', 'nothing tells that the code has failed')
  // The same person acts for another station here, and the API call at the end must use this
  // identity as well to read the right account.
  const buyer = at(seller, orgs.socialStation)
  await phone.signIn(buyer, '/serviceStation/partsOrder/index')
  await phone.card('授信支付').click()
  await phone.tap('去支付')
  await phone.tap('获取验证码')
  await phone.expectToast(/验证码已发送/)
  // The code is typed once and serves both tries below, so a wrong password must not use it up.
  await phone.fill({ 验证码: await backend.pinFor('') })
  await phone.tap('确认支付')
  await phone.expectToast('请输入支付密码')
  for (const [typed, answer] of [
    ['wrong', '支付密码错误'],
    [demoPassword, '支付成功'],
  ]) {
    await phone.fill({ 请输入支付密码: typed })
    await phone.tap('确认支付')
    await phone.expectToast(answer)
  }
  await expect(phone.card('已支付')).toBeVisible()
  const { data } = await backend.as(buyer)(creditAccount)
  // Checks the account itself, so that a success message without any charge to the credit wouldn't
  // pass.
  expect(data!.availableCredit).toBeLessThan(341_500)
})
