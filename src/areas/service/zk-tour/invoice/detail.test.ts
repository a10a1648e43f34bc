/*
 * Tests invoicing of tours, partly through the API calls and partly through the pages for listing,
 * creating and viewing. The tests sign in as the factory clerk and mostly take an existing order
 * from the list as their material. Several then bend the surroundings, by moving the server's
 * clock, leaving out a field, ending the app or losing an answer, and check what the user gets to
 * see.
 */
import { expect, test } from 'vitest'
import {
  tourInvoiceAdd,
  tourInvoiceApply,
  tourInvoiceCancel,
  tourInvoiceContents,
  tourInvoiceList,
  tourStatuses,
} from '@/api/service/invoice'
import DateRow from '@/kit/form/DateRow.vue'
import DictRow from '@/kit/form/DictRow.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { now, setClock } from '@server/core/clock'
import { intercept, leaveNull, loseAnswer, refused, signInAs } from '@server/testing'
import Create from './create.vue'
import Detail from './detail.vue'
import List from './list.vue'
import OrderDetail from './order-detail.vue'

test('an invoice that was issued while its clerk looked at another app shows so', async () => {
  await signInAs(cast.factoryClerk)
  const { list } = await tourInvoiceList({ status: tourStatuses.toInvoice, pageNum: 1, pageSize: 1 })
  await tourInvoiceApply(list[0])
  const page = await mountPage(Detail, { id: String(list[0].id) })
  await page.shows('开票中')
  // A minute on the server's clock is enough for the invoice to be issued. The page shows it only
  // after the switch between apps has made it ask again.
  setClock(now() + 60_000)
  await switchApps()
  await page.shows('已开发票金额')
})

test.each(['0571-88005678', '+66 81 234 5678'])(
  'a tour is invoiced to who is called at %s',
  async customerPhone => {
    await signInAs(cast.factoryClerk)
    const query = { status: tourStatuses.toInvoice, pageNum: 1, pageSize: 99 }
    const [some] = (await tourInvoiceList(query)).list
    const order = { ...some, invoiceDetail: some.invoiceDetail! }
    await tourInvoiceAdd({ ...order, customerPhone })
    expect((await tourInvoiceList(query)).list.map(one => one.customerPhone)).toContain(customerPhone)
    // Seven digits without an area code are refused, while the landline and the foreign number
    // above pass.
    await refused(tourInvoiceAdd({ ...order, customerPhone: '1380013' }), '请输入正确的联系电话')
  },
)

test('an order whose invoice has failed says so, as the invoice does', async () => {
  await signInAs(cast.factoryClerk)
  const page = await mountPage(List)
  await page.shows('沈丽娟')
  // Only a tag directly in the card's header counts, so other tags on the card cannot be mistaken
  // for the state.
  const stateOf = (name: string) => page.card(name).get('header > .tag')
  expect([stateOf('沈丽娟').text(), stateOf('何志远').text()]).toEqual(['开票失败', '已开票'])
  expect(stateOf('沈丽娟').classes()).toContain('tone-red')
})

test('a cancelled order tells why', async () => {
  await signInAs(cast.factoryClerk)
  const query = { status: tourStatuses.toInvoice, pageNum: 1, pageSize: 1 }
  const [{ id }] = (await tourInvoiceList(query)).list
  await tourInvoiceCancel({ id, cancelReason: '客户改期' })
  const page = await mountPage(OrderDetail, { id: String(id) })
  await page.shows('取消原因客户改期')
})

test('an order that nobody has asked an invoice for shows who paid', async () => {
  await signInAs(cast.factoryClerk)
  const { list } = await tourInvoiceList({ pageNum: 1, pageSize: 1 })
  // Comes after the list was read and before the page mounts, so it is the page that has to cope
  // with the missing details.
  leaveNull('invoiceDetail')
  const page = await mountPage(OrderDetail, { id: String(list[0].id) })
  await page.shows(list[0].customerName)
})

// In the first row nobody types a title, so it follows the visitor's name from 罗文 to 罗文斌. In the
// second 罗武 was typed by hand and has to stay.
test.each([
  ['', '罗文斌'],
  ['罗武', '罗武'],
])(
  'an invoice to "%s" goes to %s once the phone has ended the app and its visitor is corrected',
  async (name, expected) => {
    await signInAs(cast.factoryClerk)
    const open = async () => {
      const page = await mountPage(Create)
      return { ...page, field: (label: string) => page.get<HTMLInputElement>(`[placeholder=请输入${label}]`) }
    }
    const { field, tap } = await open()
    await tap('个人')
    await field('客户姓名').setValue('罗文')
    expect(field('抬头名称').element.value).toBe('罗文')
    if (name) await field('抬头名称').setValue(name)
    await endApp()
    const again = await open()
    // Corrected only after the restart: the page must still know whether the title was typed or
    // merely followed the name.
    await again.field('客户姓名').setValue('罗文斌')
    expect(again.field('抬头名称').element.value).toBe(expected)
  },
)

test('a payment that a colleague has entered already is entered again only after a question', async () => {
  await signInAs(cast.factoryClerk)
  const query = { status: tourStatuses.toInvoice, pageNum: 1, pageSize: 99 }
  const [{ customerName, customerPhone, payDate, payAmount, payVoucherList }] = (await tourInvoiceList(query))
    .list
  // Counts by customer name, so the chosen customer must have exactly one order at the start.
  const orders = async () => (await tourInvoiceList({ ...query, customerName })).list.length
  const page = await mountPage(Create)
  await page.tap('个人')
  // Writes the amount with two decimals, which must still count as the same amount: 500 is entered
  // as 500.00. This works for whole amounts only.
  const texts = { 客户姓名: customerName, 联系电话: customerPhone, 支付金额: `${payAmount}.00` }
  for (const [label, text] of Object.entries({
    ...texts,
    证件号码: '11010519491231002X',
    电子邮箱: 'a@b.cn',
  }))
    await page.get(`[placeholder=请输入${label}]`).setValue(text)
  // Dates and choices are emitted by the rows themselves, which spares the test their pickers. The
  // second DictRow is meant, so the order of rows in the form matters.
  page.getComponent(DateRow).vm.$emit('update:modelValue', payDate)
  page.findAllComponents(DictRow)[1].vm.$emit('update:modelValue', tourInvoiceContents[0])
  page.getComponent(PhotoGrid).props('photos')!.push({ url: payVoucherList[0] })
  // The first attempt fails on the network, and a later one must still ask about the double
  // payment.
  intercept(() => Response.error())
  await page.tap('确 定')
  await page.shows('操作失败')
  // An interceptor that returns nothing lets the requests through again.
  intercept(() => {})
  await page.tap('确 定')
  await page.shows('已有相同金额的订单')
  await page.tap('取消')
  expect(await orders()).toBe(1)
  // 确 定 with a space is the form's button, 确定 without one confirms the question.
  await page.tap('确 定')
  // With its answer lost, the order may be stored although the page reports a failure.
  loseAnswer(new RegExp(tourInvoiceAdd.path))
  await page.tap('确定')
  await page.shows('操作失败')
  await page.tap('确 定')
  await page.shows('操作成功')
  // Two and not three: sending the form again after the lost answer must not add yet another
  // order.
  expect(await orders()).toBe(2)
})
