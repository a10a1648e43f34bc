/*
 * Drives the delivery form and the order's detail page against a test server, with direct API
 * calls or changes to `shopOrders` playing the part of a colleague. Each test signs in through
 * `waitingOrders`, hands an order over with `partOrderDetail.set`, and only then mounts the page,
 * which takes the order from there. The tests follow what the pages keep or load again when the
 * user leaves, comes back, or loses the app.
 */
import { expect, test } from 'vitest'
import { Addantifake } from '@/api/serviceStation/antiFake'
import {
  getPickItemList,
  materialShopOrderList,
  saveDeliverList,
  type PickLine,
} from '@/api/serviceStation/partStation'
import QuantityStepper from '@/kit/form/QuantityStepper.vue'
import { endApp, lookElsewhere, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { nowText } from '@server/core/clock'
import { holdUp, intercept, signInAs } from '@server/testing'
import { shopOrders } from '@server/serviceStation/partStation'
import createOrder from './createOrder.vue'
import detail from './detail.vue'
import { partOrderDetail } from './order'

/** The open orders of other stations. */
async function waitingOrders() {
  await signInAs(cast.stationManager)
  const waiting = { statusList: ['140'], subBusiTypeList: [], orderNo: '', outInFlag: '1' }
  return (await materialShopOrderList({ ...waiting, pageNum: 1, pageSize: 2 })).list
}

/** Sets the ordered quantity of all parts. */
const orderOfEach = (id: number, quantity: number) =>
  shopOrders.update(id, { lines: shopOrders.get(id)!.lines.map(line => ({ ...line, quantity })) })

test('what a colleague has picked meanwhile is no longer offered after the refusal, and the other entries stay', async () => {
  const [, order] = await waitingOrders()
  partOrderDetail.set(order)
  const page = await mountPage(createOrder)
  const { list } = await getPickItemList({ orderId: order.id, materialNo: '', pageNum: 1, pageSize: 10 })
  // Lines without a quantity are left out, so that all three can be ticked. The filter keeps the
  // order of the list, so `taken` stands before the other two, on which the row shift below
  // relies.
  const [taken, partlyTaken, other] = list.filter(line => line.origianlQuantity)
  // The colleague takes the whole of the first part but only 1 of the second, which therefore
  // stays on offer.
  const itemReqList = [taken, { ...partlyTaken, origianlQuantity: 1 }]
  await saveDeliverList({ deliverType: 0, busiOrderId: order.id, operateType: 'ADD', itemReqList })
  // Finds the row by its part number on each call, because the rows move up once the taken part is
  // gone.
  const tickOf = (line: PickLine) =>
    page
      .findAll('tr')
      .find(row => row.text().includes(line.materialNo))!
      .get('[role=checkbox]')
  for (const line of [taken, partlyTaken, other]) await tickOf(line).trigger('click')
  // There is one stepper per row, so the line's place in the list is also that of its stepper.
  page.findAllComponents(QuantityStepper)[list.indexOf(other)].vm.$emit('update:modelValue', 1)
  await page.tap('保存')
  await expect.poll(() => page.text()).not.toContain(taken.materialNo)
  for (const line of [partlyTaken, other]) {
    expect(tickOf(line).attributes('aria-checked')).toBe('true')
    // The taken row above has vanished, so each stepper now stands one place earlier than its line
    // in the old list. The other part keeps the 1 that was entered for it.
    expect(page.findAllComponents(QuantityStepper)[list.indexOf(line) - 1].props('modelValue')).toBe(1)
  }
})

test('what was ticked and counted for a delivery outlives a look at another page', async () => {
  partOrderDetail.set((await waitingOrders())[0])
  const page = await mountPage(createOrder)
  // Reads the page anew on each call, so the values are those after the return and not those from
  // before it.
  const first = () => [
    page.find('tbody [role=checkbox]').attributes('aria-checked'),
    page.findComponent(QuantityStepper).props('modelValue'),
  ]
  await page.get('tbody [role=checkbox]').trigger('click')
  page.findComponent(QuantityStepper).vm.$emit('update:modelValue', 1)
  await lookElsewhere()
  expect(first()).toEqual(['true', 1])
})

test('after a part of it was delivered, the next delivery proposes all that is left', async () => {
  const [order] = await waitingOrders()
  // Sets 5 before the page loads, so that a delivery of 1 leaves 4, which is both the proposed
  // quantity and the upper limit below.
  orderOfEach(order.id, 5)
  partOrderDetail.set(order)
  const page = await mountPage(createOrder)
  await page.get('tbody [role=checkbox]').trigger('click')
  page.findComponent(QuantityStepper).vm.$emit('update:modelValue', 1)
  await page.tap('保存')
  // Waits until the server has the delivery. Leaving earlier could bring the user back to the old
  // quantities.
  await expect.poll(() => shopOrders.get(order.id)!.deliveries.length).toBe(1)
  await lookElsewhere()
  expect(page.findComponent(QuantityStepper).props()).toMatchObject({ modelValue: 4, max: 4 })
})

test('nothing is entered for the next delivery before the last one is stored, since it would go with that', async () => {
  partOrderDetail.set((await waitingOrders())[0])
  const page = await mountPage(createOrder)
  // Holds the answer back until `answer()` is called, so the state between tapping and storing
  // lasts long enough to be seen.
  const answer = holdUp(/saveDeliverList/)
  await page.get('tbody [role=checkbox]').trigger('click')
  await page.tap('保存')
  await page.shows('保存中')
  answer()
  await page.shows('保存成功')
})

test('whoever comes back to an order finds what has been delivered and scanned since, each asked for once', async () => {
  const [order] = await waitingOrders()
  partOrderDetail.set(order)
  const page = await mountPage(detail)
  // Waits for the first load to finish, so that its requests aren't among those counted later.
  await page.shows('暂无发货单')
  const [line] = (await getPickItemList({ orderId: order.id, materialNo: '', pageNum: 1, pageSize: 1 })).list
  const busiDeliverId = await saveDeliverList({
    deliverType: 0,
    busiOrderId: order.id,
    operateType: 'ADD',
    itemReqList: [line],
  })
  // Scans one code for the new delivery, after which its status must no longer read as waiting to
  // be sent.
  await Addantifake({ busiDeliverId, code: `T${line.materialNo}-0001`, sn: '', deviceId: '' })
  const asked: string[] = []
  // Starts listening only now, after the test's own API calls, so that `asked` holds just what the
  // return triggers.
  intercept(url => void asked.push(url))
  await switchApps()
  await page.shows('发货单号')
  expect(page.text()).not.toContain('待发货')
  // The exact number matters: a fifth request would mean that something is loaded twice on coming
  // back.
  expect(asked).toHaveLength(4)
})

test('what was ticked and counted for a delivery is there again after the phone has ended the app', async () => {
  partOrderDetail.set((await waitingOrders())[0])
  // Waits for the first checkbox, since the lines arrive after the page is mounted and a tick
  // before that would find nothing.
  const open = async () => {
    const page = await mountPage(createOrder)
    await expect.poll(() => page.find('tbody [role=checkbox]').exists()).toBe(true)
    return page
  }
  const page = await open()
  await page.get('tbody [role=checkbox]').trigger('click')
  page.findComponent(QuantityStepper).vm.$emit('update:modelValue', 1)
  await endApp()
  // The order isn't handed over a second time, so the order as well as the entries must have
  // outlived the end of the app.
  const again = await open()
  expect(again.get('tbody [role=checkbox]').attributes('aria-checked')).toBe('true')
  expect(again.findComponent(QuantityStepper).props('modelValue')).toBe(1)
})

test('whoever can send only a part of what is wanted reads that there is no more of it', async () => {
  const [order] = await waitingOrders()
  // Wants far more than the store holds, so the stock is what limits the delivery, and the page
  // has to name it.
  orderOfEach(order.id, 9999)
  const { list } = await getPickItemList({ orderId: order.id, materialNo: '', pageNum: 1, pageSize: 10 })
  partOrderDetail.set(order)
  await (await mountPage(createOrder)).shows(`库存${list[0].availableInventory}`)
})

test('a delivery is created for the order that its user sees, also after a look at another one', async () => {
  const [seen, other] = await waitingOrders()
  partOrderDetail.set(seen)
  const page = await mountPage(detail)
  partOrderDetail.set(other) // as a page above does
  await page.tap('创建发货单')
  // The detail page has to hand over its own order again when it opens the form, since the shared
  // value was replaced meanwhile.
  expect(partOrderDetail.get()?.orderNo).toBe(seen.orderNo)
})

test('an order whose parts are all in deliveries offers no further one', async () => {
  const [order] = await waitingOrders()
  partOrderDetail.set(order)
  const page = await mountPage(detail)
  // The button must be there first. Otherwise its absence at the end would prove nothing.
  await page.shows('创建发货单')
  const { lines } = shopOrders.get(order.id)!
  // The one delivery carries the order's own lines in full, so nothing is left to send.
  shopOrders.update(order.id, { deliveries: [{ id: 1, deliverNo: 'FH1', time: nowText(), lines }] })
  await switchApps()
  await expect.poll(() => page.texts('button')).not.toContain('创建发货单')
})
