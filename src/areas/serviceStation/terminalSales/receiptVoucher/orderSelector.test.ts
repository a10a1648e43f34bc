import { delay, omit } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { paymentStatuses, payWays } from '@/api/serviceStation/payment'
import { mountPage } from '@/testing/page'
import { cast, orgs } from '@server/core/cast'
import { demoCustomer } from '@server/serviceStation/customers'
import { paymentOrders } from '@server/serviceStation/payment'
import { allAnswered, intercept, signInAs } from '@server/testing'
import orderSelector from './orderSelector.vue'
import { chosenOrders } from './proof'

const offered = () =>
  paymentOrders.all(
    one =>
      one.orgId === orgs.dealer.id && one.payWay === payWays.offline && one.status === paymentStatuses.unpaid,
  )
const moreOrders = (length: number) => {
  const order = omit(offered()[0], ['id'])
  return Array.from({ length }, () => paymentOrders.insert(order).id)
}
/** Two orders of different customers. */
function ofTwoCustomers() {
  const [first, second] = offered()
  paymentOrders.update(second.id, { customer: demoCustomer(orgs.dealer.id, 'station') })
  return [first, second]
}

test.each([
  ['are still ticked, also those below the first ten', 15, '', '已选15/'],
  ['stay chosen when another is searched for at once', 3, '没有这个客户', '确定（3）'],
])('orders that were chosen before %s', async (_, number, defaultSearchKeyword, shown) => {
  await signInAs(cast.stationManager)
  const page = await mountPage(orderSelector, {
    selectedOrderIds: moreOrders(number).join(),
    defaultSearchKeyword,
  })
  await page.shows(shown)
})

test('nothing is ticked before the orders that were chosen before are there', async () => {
  await signInAs(cast.stationManager)
  const [before, other] = ofTwoCustomers()
  let isDown = true
  intercept(async (_, { body }) => {
    if (!String(body).includes('9999')) return
    await delay(100)
    if (isDown) throw new TypeError('Failed to fetch')
  })
  const page = await mountPage(orderSelector, { selectedOrderIds: String(before.id) })
  const card = () => page.card(other.linkBusiNo)
  await page.shows('重试')
  expect(card()).toBeUndefined()
  isDown = false
  await page.tap('重试')
  await (await vi.waitUntil(card)).trigger('click')
  expect(page.text()).toContain('只能选择同一个客户的订单')
  await page.tap('确定（1）')
  expect(chosenOrders.get()).toMatchObject([{ id: before.id }])
})

test('a list without former choices loads no further than it is scrolled', async () => {
  await signInAs(cast.stationManager)
  moreOrders(15)
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 5000))
  const page = await mountPage(orderSelector, { selectedOrderIds: '' })
  await page.shows('已选0/10')
  await allAnswered()
  expect(page.text()).toContain('已选0/10')
})

test('the orders for one transfer are of one customer', async () => {
  await signInAs(cast.stationManager)
  const [first, second] = ofTwoCustomers()
  const page = await mountPage(orderSelector)
  for (const { linkBusiNo } of [first, second]) await page.card(linkBusiNo).trigger('click')
  expect(page.text()).toContain('只能选择同一个客户的订单')
  expect(page.text()).toContain('已选1/')
})

test('an order that is unticked after "全选" binds what is left to nobody', async () => {
  await signInAs(cast.stationManager)
  const [first, second] = ofTwoCustomers()
  const page = await mountPage(orderSelector)
  await page.get('[role=checkbox]').trigger('click')
  for (const { linkBusiNo } of [second, first, first]) await page.card(linkBusiNo).trigger('click')
  expect(page.text()).not.toContain('只能选择同一个客户的订单')
})
