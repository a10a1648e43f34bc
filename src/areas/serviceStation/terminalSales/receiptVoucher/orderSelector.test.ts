import { flushPromises } from '@vue/test-utils'
import { delay, omit } from 'es-toolkit'
import { expect, onTestFinished, test, vi } from 'vitest'
import { paymentStatuses, payWays } from '@/api/serviceStation/payment'
import RecordCard from '@/kit/list/RecordCard.vue'
import { mountPage } from '@/testing/page'
import { cast, orgs } from '@server/core/cast'
import { demoCustomer } from '@server/serviceStation/customers'
import { paymentOrders, type PaymentOrder } from '@server/serviceStation/payment'
import { intercept, signInAs } from '@server/testing'
import orderSelector from './orderSelector.vue'
import { chosenOrders } from './proof'

const isOffered = ({ payWay, status }: PaymentOrder) =>
  payWay === payWays.offline && status === paymentStatuses.unpaid

test('orders that were chosen before are still ticked, also those below the first ten', async () => {
  await signInAs(cast.stationManager)
  const [first] = paymentOrders.where('orgId', orgs.dealer.id).filter(isOffered)
  const ids = Array.from({ length: 15 }, () => paymentOrders.insert(omit(first, ['id'])).id)
  const page = await mountPage(orderSelector, { selectedOrderIds: ids.join() })
  await expect.poll(() => page.text()).toContain('已选15/')
})

test('orders that were chosen before stay chosen when another is searched for at once', async () => {
  await signInAs(cast.stationManager)
  const [first] = paymentOrders.where('orgId', orgs.dealer.id).filter(isOffered)
  const add = () => paymentOrders.insert(omit(first, ['id'])).id
  const page = await mountPage(orderSelector, {
    selectedOrderIds: [add(), add(), add()].join(),
    defaultSearchKeyword: '没有这个客户',
  })
  await expect.poll(() => page.text()).toContain('确定（3）')
})

test('nothing is ticked before the orders that were chosen before are there', async () => {
  await signInAs(cast.stationManager)
  const [before, other] = paymentOrders.where('orgId', orgs.dealer.id).filter(isOffered)
  paymentOrders.update(other.id, { customer: demoCustomer(orgs.dealer.id, 'station') })
  let isDown = true
  intercept(async (_, { body }) => {
    if (!String(body).includes('9999')) return
    await delay(100)
    if (isDown) throw new TypeError('Failed to fetch')
  })
  const page = await mountPage(orderSelector, { selectedOrderIds: String(before.id) })
  const card = () => page.findAllComponents(RecordCard).find(one => one.text().includes(other.linkBusiNo))
  await vi.waitFor(() => expect(page.text()).toContain('重试'))
  expect(card()).toBeUndefined()
  isDown = false
  await page.tap('重试')
  ;(await vi.waitUntil(card)).vm.$emit('tap')
  await flushPromises()
  expect(page.text()).toContain('只能选择同一个客户的订单')
  await page.tap('确定（1）')
  expect(chosenOrders.get()).toMatchObject([{ id: before.id }])
})

test('a list without former choices loads no further than it is scrolled', async () => {
  await signInAs(cast.stationManager)
  const [first] = paymentOrders.where('orgId', orgs.dealer.id).filter(isOffered)
  for (let added = 0; added < 15; added++) paymentOrders.insert(omit(first, ['id']))
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 5000))
  onTestFinished(() => void vi.restoreAllMocks())
  const page = await mountPage(orderSelector, { selectedOrderIds: '' })
  await expect.poll(() => page.text()).toContain('已选0/10')
  await delay(300)
  expect(page.text()).toContain('已选0/10')
})

test('the orders for one transfer are of one customer', async () => {
  await signInAs(cast.stationManager)
  const [first, second] = paymentOrders.where('orgId', orgs.dealer.id).filter(isOffered)
  paymentOrders.update(second.id, { customer: demoCustomer(orgs.dealer.id, 'station') })
  const page = await mountPage(orderSelector)
  for (const { linkBusiNo } of [first, second])
    page
      .findAllComponents(RecordCard)
      .find(card => card.text().includes(linkBusiNo))!
      .vm.$emit('tap')
  await flushPromises()
  expect(page.text()).toContain('只能选择同一个客户的订单')
  expect(page.text()).toContain('已选1/')
})

test('an order that is unticked after "全选" binds what is left to nobody', async () => {
  await signInAs(cast.stationManager)
  const [first, second] = paymentOrders.where('orgId', orgs.dealer.id).filter(isOffered)
  paymentOrders.update(second.id, { customer: demoCustomer(orgs.dealer.id, 'station') })
  const page = await mountPage(orderSelector)
  const tap = async ({ linkBusiNo }: PaymentOrder) => {
    page.card(linkBusiNo).trigger('click')
    await flushPromises()
  }
  await page.get('[role=checkbox]').trigger('click')
  for (const order of [second, first, first]) await tap(order)
  expect(page.text()).not.toContain('只能选择同一个客户的订单')
})
