/*
 * Plays a repair from the customer's call to the invoice, with four employees signing in on one
 * phone in turn. The advisor sends the truck to a station, the manager assigns an engineer, and
 * the factory lends him parts, which he partly uses and charges. Stock and open borrowings are
 * read before the loan, so that later steps can check them by difference. What the page does not
 * show, such as the borrowing's number or the trade number, is asked of the back-end directly. The
 * steps depend on each other and cannot be reordered.
 */
import { borrowOrderListAll } from '@/api/serviceStation/borrowOrder'
import { getCostOrderDetail } from '@/api/serviceStation/cost'
import { getInvoiceServiceDetail } from '@/api/serviceStation/invoice'
import { gotoCostPay } from '@/api/serviceStation/payment'
import { cast, expect, spare, test, type Phone } from '@e2e/support'
import { withShortIds } from '@server/core/plain'

const { serviceAdvisor, stationManager, engineer, headquarters } = cast
/**
 * Typed as the problem's description when the order is sent out. Later steps find the order's card
 * by this text, so it must differ from that of other orders.
 */
const fault = '绝缘故障待查'
/**
 * The amounts expected below follow from these counts at ¥45 a piece: 2 used cost ¥90.00, and the
 * 1 left is worth ¥45.00. Whoever changes a count must change those texts too.
 */
const part = { name: '机油滤清器 A型', no: 'KV100200', store: '北岭中心库', borrowed: 3, used: 2 }

const region = (phone: Phone, name: string) => phone.page.getByRole('region', { name, exact: true })
/**
 * Takes the number right after the label, across spaces or line breaks: "账面库存 12" gives 12. A text
 * without the label throws. The label becomes part of a pattern, so its special characters would
 * count as such.
 */
const numberIn = (text: string, label: string) => Number(new RegExp(`${label}\\s*([\\d.]+)`).exec(text)![1])

/** Goes back to the workbench, which has lain below all day, and on to one of its tiles. */
async function fromWorkbench(phone: Phone, tile: string) {
  await phone.open('/pages/index')
  await phone.button('管理', region(phone, '工作台')).click()
  await phone.tapTile(tile)
}

/**
 * The search goes by part number, but the card is also chosen by store, since the figures compared
 * must come from the warehouse that lends the part.
 */
async function stockCard(phone: Phone) {
  await fromWorkbench(phone, '配件库存')
  await phone.search(part.no)
  return phone.card(part.store).filter({ hasText: part.no }).first()
}

/**
 * Returns the locator instead of a number, so that callers can either read it once or let `expect`
 * wait until it shows the wanted figure.
 */
async function toReturn(phone: Phone) {
  await phone.open('/pages/index')
  return region(phone, '我的借件').getByText('待归还数量').locator('b')
}

test('a hotline call becomes a repair with a borrowed part, paid and invoiced', async ({
  phone,
  page,
  backend,
  clock,
  request,
}) => {
  spare('once', 'relies on a proposed frame number, which must then be typed')
  spare('restart', 'the phone keeps no identity number')
  test.slow()
  await backend.rule({ path: 'contents/targetDetail', status: 500 }) // no notice covers the workbench
  await phone.simulate({ position: { longitude: 120.1, latitude: 30.3 } })

  await test.step('the advisor calls the customer, and sends the truck to the station', async () => {
    await phone.signIn(serviceAdvisor)
    await fromWorkbench(phone, '我的工单')
    await phone.card('无法上高压').click()
    await phone.tap('呼叫')
    await phone.tap('虚拟号码呼叫')
    await expect(phone.text('通话记录')).toBeVisible()
    await phone.tap('下发服务单')
    await page.getByRole('radio', { name: '到店维修' }).click()
    await phone.fill({ 请搜索服务站: '岚川', 请输入问题说明: fault })
    await phone.tap('搜索')
    await expect(phone.dialog('选择服务站')).toBeVisible()
    await phone.choose()
    await phone.tap('下发服务单')
    await phone.expectToast('下发成功')
  })

  await test.step('the manager gives the order to an engineer', async () => {
    await phone.signIn(stationManager)
    await fromWorkbench(phone, '服务工单')
    await phone.button('派工', phone.card(fault)).click()
    await phone.choose(engineer.name)
    await phone.expectToast('派工成功')
  })

  await phone.signIn(engineer)
  // Read before anything is borrowed. With 10 in stock, the last step expects 7.
  const inStock = numberIn(await (await stockCard(phone)).innerText(), '账面库存')
  // `innerText` below reads whatever stands there at that moment. Waiting for a figure that begins
  // with 1 to 9 keeps a count that has not loaded from being taken as the start.
  await expect(await toReturn(phone)).toHaveText(/^[1-9]/) // he has older borrowings
  const held = Number(await (await toReturn(phone)).innerText())

  const borrowing = await test.step('the engineer asks for parts', async () => {
    await fromWorkbench(phone, '借件单')
    await phone.tap('新建借件单')
    await phone.pick('供应商仓库', part.store)
    await phone.pick('收货地址')
    await phone.fill({ 联系电话: engineer.phone, 详细地址: '西园路18号', 请输入备注: fault })
    await phone.tap('添加配件')
    await page.getByRole('checkbox', { name: part.name }).click()
    await phone.tap('确定（1）')
    await phone.fill({ 借件数量: part.borrowed })
    await phone.tap('提交审批')
    await phone.answer('提交后将无法修改')
    await phone.expectToast('提交成功')
    await phone.expectPage('/serviceStation/borrowOrder/index')
    // Asks for one entry of the engineer's own list and takes it as the request just submitted.
    // This relies on the list beginning with the newest. The factory's step searches by its
    // number.
    const latest = { pageNum: 1, pageSize: 1, statusList: [], onlyMine: true }
    return (await backend.as(engineer)(borrowOrderListAll, latest)).list[0]
  })

  await test.step('the factory finds the request among its to-dos, and lends them', async () => {
    await phone.signIn(headquarters)
    await phone.button(/待处理/, region(phone, '我的待办')).click()
    await phone.search(borrowing.borrowNo)
    await phone.card(borrowing.borrowNo).click()
    await phone.tap('提交审批')
    await phone.expectToast('审批通过')
  })

  const id = await test.step('the engineer repairs the truck', async () => {
    await phone.signIn(engineer)
    // The loan counts from the approval on: 4 pieces held before become 7.
    await expect(await toReturn(phone)).toHaveText(String(held + part.borrowed))
    await fromWorkbench(phone, '服务工单')
    await phone.button('开始维修', phone.card(fault)).click()
    await phone.expectPage('/serviceStation/serviceOrder/franchiseDetail')
    await phone.tap('开始维修')
    await phone.answer('确定开始维修吗')
    await phone.tick('是否停机', '否')
    await phone.pick('故障部件大类', '底盘')
    await phone.pick('故障部件子类', '制动系统')
    for (const kind of ['车辆铭牌', '故障部位'])
      await phone.addFromAlbum(phone.button('添加照片', region(phone, kind)))
    await phone.tap('现场完工')
    // The album's photo yields no frame number, so the page asks, and the engineer submits all the
    // same.
    await phone.answer('未能从铭牌照片识别车架号', '继续提交')
    await phone.expectPage('/serviceStation/serviceOrder/costList')
    // The order's id is taken from the page's address. The payment and the invoice are asked for
    // with it.
    return numberIn(withShortIds(page.url()), 'id=')
  })

  await test.step('he charges the borrowed parts, and the customer pays by the code', async () => {
    await phone.tap('添加费用')
    await phone.tick('使用借件', '是')
    await phone.fill({ 请输入配件名称: '机油滤清器 A' })
    await page.getByRole('option', { name: part.name }).click()
    await phone.pick('维修操作', '更换 (含拆装)')
    await phone.pick('故障现象', '渗漏')
    const either = new RegExp(`(${borrowing.borrowNo}|${borrowing.id})$`) // servers may tell only the id
    // The form has ticked the borrowing by itself once the part was chosen; the engineer types
    // just the quantity.
    await expect(page.getByRole('checkbox', { name: either })).toBeChecked()
    await phone.fill({ 数量: part.used })
    await phone.tap('确定')
    await expect(phone.text('¥90.00')).toBeVisible()

    await phone.tick('客户类型', '个人')
    await phone.fill({ 姓名: '谢东', 身份证号: '330106198803150017', 手机号: '13900139016' })
    await phone.tap('去支付')
    await phone.choose('扫码支付')
    await phone.tap('确认支付')
    await expect(page.getByAltText('付款二维码')).toBeVisible()
    const ask = backend.as(engineer)
    // Stands in for the customer's scan: the trade number comes from the back-end, and the request
    // after it reports the payment outside the phone. An error status there fails the test at
    // once.
    const { data } = await ask(gotoCostPay, { orderId: (await ask(getCostOrderDetail, { id })).id! })
    await request.post(`/shopApiPrefix/share/web/pay/${data.tradeNo}`, { failOnStatusCode: true })
    // Moves the test's clock on, so that the page's timers can notice the payment before it is
    // expected to leave for the order list.
    await clock.pass(3000)
    await phone.expectPage('/serviceStation/serviceOrder/index')
  })

  await test.step('he asks for the invoice', async () => {
    await phone.tab('已完工').click()
    await phone.button('申请开票', phone.card(fault)).click()
    await phone.fill({ 电子邮箱: 'xiedong@fleet.example.cn' })
    await phone.tap('确定')
    await phone.expectToast('开票成功')
    // The invoice's document is expected a minute later by the clock. The poll then repeats the
    // query until the list holds exactly one address.
    await clock.set(clock.now() + 60_000)
    const invoice = () => backend.as(engineer)(getInvoiceServiceDetail, { linkBusiId: id, busiType: 1 })
    await expect.poll(invoice).toMatchObject({ pdfUrlList: [expect.any(String)] })
  })

  await test.step('the payment list, the stock, his borrowings and the workbench agree', async () => {
    // Read while the order list is still open, because the payment list is searched by this
    // number.
    const orderNo = /工单号：(\w+)/.exec(await phone.card(fault).innerText())![1]
    await fromWorkbench(phone, '服务支付订单')
    // The `s` flag lets the dots cross line breaks, so the state, the amount and the payer must
    // appear on the card in this order.
    await expect(phone.card(orderNo)).toContainText(/已支付.*费用金额：¥90.00.*谢东/s)
    await phone.button('查看发票', phone.card(orderNo)).click()
    await expect(phone.text(/已开票金额：￥\s*90/)).toBeVisible()

    const left = part.borrowed - part.used
    // All 3 borrowed pieces have left the stock, whether used or not. The lookahead keeps an
    // expected 7 from matching 70.
    await expect(await stockCard(phone)).toContainText(
      new RegExp(`账面库存\\s*${inStock - part.borrowed}(?!\\d)`),
    )
    await fromWorkbench(phone, '我的借件')
    for (const figure of [`借用数量：${part.borrowed}`, `正常核销：${part.used}`, `${left}件/¥45.00`])
      await expect(phone.card(part.name)).toContainText(figure)
    // Of the 3 borrowed pieces just the unused one is still to be returned: 4 held before become
    // 5.
    await expect(await toReturn(phone)).toHaveText(String(held + left))
  })
})
