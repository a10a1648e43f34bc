import { beforeEach, expect, test } from 'vitest'
import {
  busiTypes,
  getPaymentList,
  paymentStatuses,
  payWays,
  type PaymentRow,
} from '@/api/serviceStation/payment'
import { getPaymentRecordDetail, saveReceiptVoucher } from '@/api/serviceStation/receiptVoucher'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { pressBack, stackPages, waitingPages } from '@/runtime/stack'
import { endApp, lookElsewhere, mountPage, switchApps, type Page } from '@/testing/page'
import { plus, sumOf, yuan } from '@/utils/money'
import { cast, orgs } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { toCents, toYuan } from '@server/serviceStation/cents'
import { paymentOf, paymentOrders } from '@server/serviceStation/payment'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { reviewerId } from '@server/stations/headquarters'
import { bankFlows, leftOf, newFlow, settlements } from '@server/serviceStation/payment/flows'
import { allAnswered, decideApproval, http, intercept, loseAnswer, signInAs } from '@server/testing'
import batchCreate from './batchCreate.vue'
import create from './create.vue'
import paymentRecordDetail from './paymentRecordDetail.vue'
import paymentRecordList from './paymentRecordList.vue'
import { chosenFlow, chosenOrders } from './proof'

beforeEach(() => signInAs(cast.stationManager))

/** A transfer to the station. */
const transferFrom = (bankAccountName: string, cents: number) =>
  bankFlows.insert(
    newFlow({
      orgId: orgs.dealer.id,
      bankAccountName,
      bankAccountNo: '6222020200005678',
      cents,
      postScript: '',
    }),
  )
const someTransfer = () => bankFlows.find(one => one.orgId === orgs.dealer.id && leftOf(one) > 0)!
/** Orders that wait for a transfer. */
async function unpaidOrders() {
  const query = { linkBusiNo: '', status: paymentStatuses.unpaid, payWay: payWays.offline }
  return (await getPaymentList({ ...query, pageNum: 1, pageSize: 10 })).list
}

test('a transfer pays several orders at once, if it is enough for all', async () => {
  const { unpaid, paid } = paymentStatuses
  const [dear, middle, cheap] = (await unpaidOrders()).toSorted(
    (a, b) => b.remainToPayAmount - a.remainToPayAmount,
  )
  const flow = transferFrom(dear.customerName, toCents(plus(dear.remainToPayAmount, cheap.remainToPayAmount)))
  const { statementCode } = flow
  // A part of the transfer is used already, so the page fills in its voucher.
  const papers = { statementCode, voucherFileUrl: demoPhoto('回单'), thirdFileUrl: '', remark: '' }
  await saveReceiptVoucher({ ...papers, paymentOrderId: cheap.id, withdrawalAmount: 1 })

  const page = await mountPage(batchCreate, { statementCode })
  async function pay(orders: PaymentRow[], said: string) {
    chosenOrders.set(orders)
    await switchApps()
    await page.tap('提交')
    await page.shows(said)
    return orders.map(({ id }) => paymentOrders.get(id)!.status)
  }
  let isOver = true
  const ended = () =>
    new Response(JSON.stringify({ code: 101022, causeMessage: '登录已过期' }), { status: 401 })
  intercept(url => (isOver && url.includes('submit-voucher') ? ended() : undefined))
  expect(await pay([cheap], '登录已过期')).toEqual([unpaid])
  isOver = false
  await signInAs(cast.stationManager)
  stackPages.unshift(...waitingPages.splice(0)) // the user is back on the page
  await allAnswered()
  expect(page.text()).not.toContain('提交失败')
  expect(await pay([dear, middle], '超过了流水的可用金额')).toEqual([unpaid, unpaid])
  paymentOrders.update(middle.id, { status: paid }) // by a colleague
  expect(await pay([cheap, middle], `订单 ${middle.linkBusiNo} 已支付`)).toEqual([unpaid, paid])
  expect(await pay([dear, cheap], '批量解款成功')).toEqual([paid, paid])
  expect(leftOf(flow)).toBe(0)
})

test('a transfer that a colleague has used up meanwhile pays nothing more, and nothing is asked about it', async () => {
  const [order, other] = await unpaidOrders()
  const { statementCode } = transferFrom(order.customerName, toCents(other.remainToPayAmount))
  const page = await mountPage(batchCreate, { statementCode })
  chosenOrders.set([order])
  await switchApps()
  await page.get('textarea').setValue('尾款')
  page
    .getComponent(PhotoGrid)
    .props('photos')!
    .push({ url: demoPhoto('回单') })
  const papers = { statementCode, voucherFileUrl: demoPhoto('回单'), thirdFileUrl: '', remark: '' }
  await saveReceiptVoucher({ ...papers, paymentOrderId: other.id })
  await page.tap('提交')
  await page.shows('超过了流水的可用金额')
  await expect.poll(() => page.get('.action-bar').text()).toContain('不能再修改')
  expect(pressBack()).toBe(false)
})

test('what waits for an approval is not settled with another transfer, nor shown so', async () => {
  const { id: paymentOrderId, cents } = paymentOf(busiTypes.sale, demoSaleId('offline'))!
  const papers = { voucherFileUrl: demoPhoto('回单'), thirdFileUrl: demoPhoto('付款函'), remark: '' }
  const { statementCode } = transferFrom('陈国强', cents)
  await saveReceiptVoucher({ ...papers, statementCode, paymentOrderId, withdrawalAmount: 100 })
  const page = await mountPage(create, { orderId: String(demoSaleId('offline')), busiType: '2' })
  await page.shows('审批中')
  const own = transferFrom(paymentOrders.get(paymentOrderId)!.customer.customerName, cents)
  chosenFlow.set((await getPaymentRecordDetail(own)).tansInfo!)
  await switchApps()
  await page.shows(`本次解款金额${yuan(toYuan(cents - 10_000))}`)
  await saveReceiptVoucher({ ...papers, ...own, paymentOrderId })
  expect(leftOf(own)).toBe(10_000)
})

test('a payment whose whole sum waits for an approval takes other papers only once that is refused', async () => {
  const { id: paymentOrderId, cents } = paymentOf(busiTypes.sale, demoSaleId('offline'))!
  const papers = { voucherFileUrl: demoPhoto('回单'), thirdFileUrl: demoPhoto('付款函'), remark: '' }
  await saveReceiptVoucher({ ...papers, ...transferFrom('陈国强', cents), paymentOrderId })
  const page = await mountPage(create, { orderId: String(demoSaleId('offline')), busiType: '2' })
  await page.shows('不能再修改')
  expect(page.texts('button')).not.toContain('提交')
  decideApproval('三方付款', 'reject')
  await switchApps()
  await expect.poll(() => page.texts('button')).toContain('提交')
})

test.each([
  ['once their page shows so', switchApps],
  ['after a restart, nor show otherwise', endApp],
])(
  'papers that got no answer and wait for an approval can no longer be replaced %s',
  async (_, meanwhile) => {
    const flow = transferFrom('陈国强', paymentOf(busiTypes.sale, demoSaleId('offline'))!.cents)
    const open = () => mountPage(create, { orderId: String(demoSaleId('offline')), busiType: '2' })
    let page = await open()
    chosenFlow.set((await getPaymentRecordDetail(flow)).tansInfo!)
    await switchApps()
    for (const grid of page.findAllComponents(PhotoGrid)) grid.vm.$emit('add', { url: demoPhoto('回单') })
    loseAnswer(/submit-voucher/)
    await page.tap('提交')
    await page.shows('提交失败')
    if (meanwhile === endApp) await page.get('textarea').setValue('尾款')
    await meanwhile()
    if (meanwhile === endApp) page = await open()
    await page.shows('不能再修改')
    expect(page.get('textarea').element.value).toBe('')
  },
)

test('whoever books a transfer of which a colleague has just taken some sees first what is left of it', async () => {
  const [payment, other] = ['offline', 'secondOffline'].map(name =>
    paymentOf(busiTypes.sale, demoSaleId(name as 'offline'))!,
  )
  const flow = transferFrom(payment.customer.customerName, other.cents + 10_000)
  const page = await mountPage(create, { orderId: String(demoSaleId('offline')), busiType: '2' })
  chosenFlow.set((await getPaymentRecordDetail(flow)).tansInfo!)
  await switchApps()
  page
    .getComponent(PhotoGrid)
    .props('photos')!
    .push({ url: demoPhoto('回单') })
  const papers = { ...flow, voucherFileUrl: demoPhoto('回单'), thirdFileUrl: '', remark: '' }
  await saveReceiptVoucher({ ...papers, paymentOrderId: other.id })
  await page.tap('提交')
  await page.shows('请确认本次解款金额')
  expect(page.text()).toContain('本次解款金额¥100.00')
  await page.tap('提交')
  await expect.poll(() => paymentOrders.get(payment.id)!.paidCents).toBe(10_000)
})

test('a transfer whose letter is refused while its page is open has its money back there', async () => {
  const { id: paymentOrderId, cents, linkBusiNo } = paymentOf(busiTypes.sale, demoSaleId('offline'))!
  const { statementCode } = transferFrom('陈国强', cents)
  const papers = { voucherFileUrl: demoPhoto('回单'), thirdFileUrl: demoPhoto('付款函'), remark: '' }
  await saveReceiptVoucher({ ...papers, statementCode, paymentOrderId })
  const page = await mountPage(paymentRecordDetail, { statementCode })
  await page.shows(linkBusiNo)
  await switchApps(() => decideApproval('三方付款', 'reject'))
  await page.shows('暂无解款记录')
  expect(page.text()).toContain(`${yuan(toYuan(cents))}/${yuan(toYuan(cents))}`)
})

test('a letter that was passed without an answer stays so when the next one on its page is decided', async () => {
  const { statementCode } = transferFrom('陈国强', 90_000_000)
  const papers = { voucherFileUrl: demoPhoto('回单'), thirdFileUrl: demoPhoto('付款函'), remark: '' }
  for (const { id: paymentOrderId } of (await unpaidOrders()).slice(0, 2))
    await saveReceiptVoucher({ ...papers, statementCode, paymentOrderId })
  await signInAs({ memberId: Number(reviewerId()) })
  const page = await mountPage(paymentRecordDetail, { statementCode })
  await expect.poll(() => page.findAll('form')).toHaveLength(2)
  const forms = page.findAll('form')
  loseAnswer(/v2.audit/)
  await forms[0].trigger('submit')
  await page.shows('提交失败')
  await forms[1].trigger('submit')
  await page.tap('确定')
  await page.shows('审批通过')
  expect(settlements.all().slice(-2)).toMatchObject([{ state: 'booked' }, { state: 'booked' }])
})

test.each([
  ['is handed over as it is by now', '全部', { availableAmount: 1 }],
  ['loses its tick where it is no longer listed', '未解款', undefined],
])('a transfer of which a colleague has taken some since it was ticked %s', async (_, tab, handed) => {
  const { id: paymentOrderId, cents, customer } = paymentOf(busiTypes.sale, demoSaleId('offline'))!
  const { statementCode } = transferFrom(customer.customerName, cents)
  const page = await mountPage(paymentRecordList, { fromBatch: 'false' })
  await expect.poll(() => page.texts('[role=tab]')).toContain(tab)
  await page.tab(tab).trigger('click')
  await page.shows(statementCode)
  await page.card(statementCode).trigger('click')
  const papers = { statementCode, voucherFileUrl: demoPhoto('回单'), thirdFileUrl: '', remark: '' }
  const withdrawalAmount = toYuan(cents - 100)
  await lookElsewhere(() => saveReceiptVoucher({ ...papers, paymentOrderId, withdrawalAmount }))
  await allAnswered()
  if (page.texts('button').includes('确定')) await page.tap('确定')
  expect(chosenFlow.take()).toEqual(handed && expect.objectContaining(handed))
})

test.each([
  ['the server refuses it', (page: Page) => page.tap('提交')],
  ['the user looks again', () => switchApps()],
])('what a colleague has settled meanwhile shows once %s', async (_, goOn) => {
  const id = paymentOf(busiTypes.sale, demoSaleId('offline'))!.id
  const { customer, cents } = paymentOrders.get(id)!
  const flow = transferFrom(customer.customerName, cents)
  const page = await mountPage(create, { orderId: String(demoSaleId('offline')), busiType: '2' })
  chosenFlow.set((await getPaymentRecordDetail(flow)).tansInfo!)
  await switchApps()
  page
    .getComponent(PhotoGrid)
    .props('photos')!
    .push({ url: demoPhoto('回单') })
  paymentOrders.update(id, { status: paymentStatuses.paid, paidCents: cents })
  expect(page.text()).toContain('支付信息待支付')
  await goOn(page)
  await page.shows('支付信息已支付')
  expect(page.get('.action-bar').text()).toContain('不能再修改')
})

test('what was chosen and written about a transfer is there again after the phone has ended the app', async () => {
  const [order] = await unpaidOrders()
  const flow = someTransfer()
  const { statementCode } = flow
  const { tansInfo } = await getPaymentRecordDetail({ statementCode })

  async function comesBack(
    open: () => ReturnType<typeof mountPage>,
    choose: (name: string) => void,
    chosen: string,
  ) {
    const page = await open()
    choose(chosen)
    await switchApps()
    await page.get('textarea').setValue('分两次付清')
    expect(page.text()).toContain(chosen)
    await endApp()
    const again = await open()
    expect(again.text()).toContain(chosen)
    expect(again.get('textarea').element.value).toBe('分两次付清')

    await endApp()
    choose('另选') // the app has started again on the page for this choice
    expect((await open()).text()).toContain('另选')
    await endApp() // while the camera is open
    expect((await open()).text()).toContain('另选')
  }
  const chooseOrder = (linkBusiNo: string) => chosenOrders.set([{ ...order, linkBusiNo }])
  await comesBack(() => mountPage(batchCreate, { statementCode }), chooseOrder, order.linkBusiNo)
  const chooseFlow = (name: string) => chosenFlow.set({ ...tansInfo!, statementCode: name })
  const sale = { orderId: String(demoSaleId('offline')), busiType: '2' }
  await comesBack(() => mountPage(create, sale), chooseFlow, statementCode)
})

test('a transfer that the user chooses stays when his voucher turns out to show another', async () => {
  const flow = someTransfer()
  const tansInfo = (await getPaymentRecordDetail({ statementCode: flow.statementCode })).tansInfo!
  const shown = { fileUrl: '/a.png', tansInfo: { ...tansInfo, statementCode: 'SHOWN' } }
  let read = () => {}
  intercept(url => {
    if (url.includes('truck-pay/upload'))
      return new Promise(resolve => (read = () => resolve(Response.json(shown))))
  })
  const page = await mountPage(create, { orderId: String(demoSaleId('offline')), busiType: '2' })
  await expect.poll(() => page.findAllComponents(PhotoGrid).length).toBe(1)
  for (const chosen of ['', 'CHOSEN']) {
    const stored = page.getComponent(PhotoGrid).props('store')!({ file: new File(['a'], 'a.png') }, {})
    if (chosen) chosenFlow.set({ ...tansInfo, statementCode: chosen })
    await switchApps()
    read()
    await stored
    await page.shows(chosen || 'SHOWN')
  }
})

test('a transfer that the user chooses is there before the former one has loaded, and stays', async () => {
  const flow = someTransfer()
  const tansInfo = (await getPaymentRecordDetail({ statementCode: flow.statementCode })).tansInfo!
  const onFile = {
    voucherUrl: '/old.png',
    flowTradeDetail: { tansInfo: { ...tansInfo, statementCode: 'FORMER' } },
  }
  let load = () => {}
  intercept(url => {
    if (url.includes('processing-flow'))
      return new Promise(resolve => (load = () => resolve(Response.json(onFile))))
  })
  const page = await mountPage(create, { orderId: String(demoSaleId('offline')), busiType: '2' })
  await page.shows('请选择付款流水')
  chosenFlow.set({ ...tansInfo, statementCode: 'CHOSEN' })
  await switchApps()
  expect(page.text()).toContain('CHOSEN')
  load()
  await expect.poll(() => page.getComponent(PhotoGrid).props('photos')).toEqual([{ url: '/old.png' }])
  expect(page.text()).toContain('CHOSEN')
})

test('the papers on file are the latest, also where the phone has ended the app since they were read', async () => {
  const flow = someTransfer()
  const { tansInfo } = await getPaymentRecordDetail({ statementCode: flow.statementCode })
  let statementCode = 'FORMER'
  intercept(url => {
    if (url.includes('processing-flow'))
      return Response.json({
        voucherUrl: `/${statementCode}.png`,
        flowTradeDetail: { tansInfo: { ...tansInfo, statementCode } },
      })
  })
  async function showsOnFile() {
    const page = await mountPage(create, { orderId: String(demoSaleId('offline')), busiType: '2' })
    await page.shows(`付款流水${statementCode}`)
    expect(page.getComponent(PhotoGrid).props('photos')).toEqual([{ url: `/${statementCode}.png` }])
  }
  await showsOnFile()
  await endApp()
  statementCode = 'LATTER'
  await showsOnFile()
})

test('a new paper takes the place of the former, since only one can be sent', async () => {
  const flow = bankFlows.find(one => one.orgId === orgs.dealer.id && one.bankAccountName === '陈国强')!
  const { tansInfo } = await getPaymentRecordDetail({ statementCode: flow.statementCode })
  const sent: string[] = []
  intercept((url, { body }) => {
    if (url.includes('submit-voucher')) sent.push(String(body))
    if (url.includes('processing-flow'))
      return Response.json({ voucherUrl: '/old.png', thirdUrl: '/old.png', flowTradeDetail: { tansInfo } })
  })
  const page = await mountPage(create, { orderId: String(demoSaleId('offline')), busiType: '2' })
  await expect.poll(() => page.findAllComponents(PhotoGrid).length).toBe(2)
  for (const grid of page.findAllComponents(PhotoGrid)) {
    grid.vm.$emit('add', { url: '/new.png' })
    await expect.poll(() => grid.props('photos')).toEqual([{ url: '/new.png' }])
  }
  await page.tap('提交')
  await expect.poll(() => sent.length).toBe(1)
  expect(JSON.parse(sent[0])).toMatchObject({ voucherFileUrl: '/new.png', thirdFileUrl: '/new.png' })
})

test('an order that was settled without an answer stays so when only the others are chosen again', async () => {
  const orders = (await unpaidOrders()).slice(0, 2)
  const total = toCents(sumOf(orders, one => one.remainToPayAmount))
  const flow = transferFrom(orders[0].customerName, total)
  const page = await mountPage(batchCreate, { statementCode: flow.statementCode })
  chosenOrders.set(orders)
  await switchApps()
  page.getComponent(PhotoGrid).vm.$emit('add', { url: demoPhoto('回单') })
  let isDown = false
  intercept(async (url, call) => {
    if (url.includes('submit-voucher') && !settlements.where('flowId', flow.id).length) {
      await http(url, call)
      isDown = true
    }
    if (isDown) throw new TypeError('Failed to fetch')
  })
  await page.tap('提交')
  await page.shows('第1个订单提交失败')
  await page.tap('确定')
  isDown = false
  await page.tap('选择订单')
  await lookElsewhere(async () =>
    chosenOrders.set((await unpaidOrders()).filter(({ id }) => id === orders[1].id)),
  )
  await page.tap('提交')
  await page.tap('确定')
  await page.shows('批量解款成功')
  expect(leftOf(flow)).toBe(0)
})

test('an order whose letter is refused can be settled again, though its user had gone back before the answer', async () => {
  const [order] = await unpaidOrders()
  const { statementCode } = transferFrom('陈国强', toCents(order.remainToPayAmount))
  async function choose() {
    const page = await mountPage(batchCreate, { statementCode })
    chosenOrders.set([order])
    await switchApps()
    return page
  }
  const page = await choose()
  for (const grid of page.findAllComponents(PhotoGrid)) grid.vm.$emit('add', { url: demoPhoto('回单') })
  let answer = () => {}
  intercept(async (url, call) => {
    if (!url.includes('submit-voucher')) return
    await new Promise<void>(resolve => (answer = resolve))
    return http(url, call)
  })
  await page.tap('提交')
  await expect.poll(() => page.text()).toContain('提交中 1/1')
  await mountPage(() => null)
  answer()
  await expect.poll(() => settlements.where('paymentOrderId', order.id)).toHaveLength(1)
  await allAnswered()
  decideApproval('三方付款', 'reject')
  expect((await choose()).text()).toContain(order.linkBusiNo)
})

test('what one order has got of a transfer stays when the next one is refused, and the rest is sent again', async () => {
  const orders = (await unpaidOrders()).slice(0, 3)
  const flow = transferFrom('陈国强', toCents(sumOf(orders, one => one.remainToPayAmount)))
  const page = await mountPage(batchCreate, { statementCode: flow.statementCode })
  chosenOrders.set(orders)
  await switchApps()
  for (const grid of page.findAllComponents(PhotoGrid)) grid.vm.$emit('add', { url: demoPhoto('回单') })
  let sent = 0
  intercept(url => {
    if (sent && url.includes('flow-trade-detail')) return new Promise<Response>(() => {}) // a slow line
    if (url.includes('submit-voucher') && ++sent === 2)
      return Response.json({ message: '系统繁忙' }, { status: 400 })
  })
  await page.tap('提交')
  await page.shows('第2个订单提交失败：系统繁忙\n已成功1个订单，剩余1个订单未提交')
  await page.tap('确定')
  await page.tap('提交')
  await page.shows('批量解款成功，共提交2个订单')
  expect(settlements.where('flowId', flow.id).map(one => one.paymentOrderId)).toEqual(
    orders.map(one => one.id),
  )
})
