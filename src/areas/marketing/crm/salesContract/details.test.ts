import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { electricContractList, type SalesContract } from '@/api/marketing/salesContract'
import { cast } from '@server/core/cast'
import { contracts } from '@server/marketing/contracts/contracts'
import { demoContractIds } from '@server/marketing/contracts/demo'
import { ordersOf, saleOrders } from '@server/marketing/contracts/orders'
import { stockPlans } from '@server/marketing/contracts/salesContracts'
import { loseAnswer, signInAs } from '@server/testing'
import { endApp, mountPage } from '@/testing/page'
import { contractBaseInfo } from './contract'
import StockPlan from './customerOrderSchedule.vue'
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
  expect(page.text()).toMatch(/勾选后可新建备货计划.*已选择1项/s)

  saleOrders.update(paidOrder().id, { vin: 'LKVNEW' })
  await page.get('input').setValue('LKVNEW')
  await page.get('.search-box .link').trigger('click')
  await expect.poll(() => page.findAll('h3')).toHaveLength(1)
  expect(page.text()).not.toContain('已选择')
})

test.each([
  ['that was stored without an answer', () => loseAnswer(/marketingAdd/), '网络超时'],
  [
    'of which an order has got its truck meanwhile',
    () => saleOrders.update(paidOrder().id, { vin: 'LKVNEW' }),
    '不能新建备货计划',
  ],
])('a stock plan %s says so', async (_, happen, told) => {
  await signInAs(cast.salesperson)
  const { contractNumber } = contracts.get(id)!
  const page = await mountPage(StockPlan, { contractNumber, orderNos: paidOrder().orderNo })
  await (await vi.waitUntil(() => page.findAll('textarea')[0])).setValue('客户月底要车')
  happen()
  await page.tap('提交')
  await page.shows(told)
})

test("a stock plan's reason is there again after the phone has ended the app, and goes out once", async () => {
  await signInAs(cast.salesperson)
  async function open() {
    const { orderNo: orderNos } = paidOrder()
    const { contractNumber } = contracts.get(id)!
    const page = await mountPage(StockPlan, { contractNumber, orderNos })
    return { page, reason: await vi.waitUntil(() => page.findAll('textarea')[0]) }
  }
  const { page, reason } = await open()
  await reason.setValue('客户月底要车')
  loseAnswer(/marketingAdd/)
  await page.tap('提交')
  await expect.poll(() => stockPlans.all()).toHaveLength(1)
  await endApp()
  const again = await open()
  expect(again.reason.element.value).toBe('客户月底要车')
  await again.page.tap('提交')
  await again.page.shows('提交成功')
  expect(stockPlans.all()).toHaveLength(1)
  const contract = await mountPage(Details, { contractId: String(id) })
  await contract.shows('客户月底要车')
})

test('a contract counts the trucks that it knows of, and has no price before one is told', async () => {
  await signInAs(cast.salesperson)
  const { list } = await electricContractList({ tabStatus: 0, pageNum: 1, pageSize: 1 })
  const productList = ['', '2', 3, '待定'].map(quantity => ({
    vehicleModel: 'KV600',
    unitPrice: 1,
    quantity,
  }))
  contractBaseInfo.set({ ...list[0], productList, totalContractValue: null } as unknown as SalesContract)
  const page = await mountPage(Details, { contractId: String(list[0].contractId) })
  expect(page.text()).toMatch(/合同总价 -.*\b5 辆车辆总数/)
})

test('an order whose truck is signed for has done all its steps', async () => {
  await signInAs(cast.salesperson)
  const own = contracts.all(one => one.ownerId === cast.salesperson.memberId)
  const contract = own.find(one => ordersOf(one).every(order => order.signedAt))!
  const page = await mountPage(Details, { contractId: String(contract.id) })
  await page.tap('订单进度')
  await page.shows('签收 已完成')
})
