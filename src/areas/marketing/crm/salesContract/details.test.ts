import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { cast } from '@server/core/cast'
import { demoContractIds } from '@server/marketing/contracts/demo'
import { ordersOf, saleOrders } from '@server/marketing/contracts/orders'
import { signInAs } from '@server/testing'
import { mountPage } from '@/testing/page'
import Details from './details.vue'

const id = demoContractIds.toPlan
const paidOrder = () => ordersOf({ id })[3]

async function tickPaidOrder() {
  const page = await mountPage(Details, { contractId: String(id) })
  const box = () => page.find(`[aria-label=${paidOrder().orderNo}]`)
  await expect.poll(() => box().exists()).toBe(true)
  await box().trigger('click')
  await flushPromises()
  return page
}

test('a ticked order that has got its truck meanwhile is dropped', async () => {
  await signInAs(cast.salesperson)
  const page = await tickPaidOrder()
  expect(page.text()).toContain('已选择1项')

  saleOrders.update(paidOrder().id, { vin: 'LKVNEW' })
  await page.get('input').setValue('LKVNEW')
  await page.get('.search-box .link').trigger('click')
  await expect.poll(() => page.findAll('h3')).toHaveLength(1)
  expect(page.text()).not.toContain('已选择')
})

test("a manager can't tick his people's orders", async () => {
  await signInAs(cast.provinceManager)
  expect((await tickPaidOrder()).text()).not.toContain('已选择')
})
