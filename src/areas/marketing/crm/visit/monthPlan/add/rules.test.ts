import { expect, test } from 'vitest'
import { customerData } from '@/features/monthPlans/handOvers'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import AddTarget from './index.vue'
import { weeksOf } from './rules'

test.each([
  ['2025-03', [31, 30, 23, 16, 9]],
  ['2025-09', [30, 28, 21, 14, 7]],
  ['2025-10', [31, 26, 19, 12, 5]],
  ['2021-02', [28, 21, 14, 7]],
])('the weeks of %s end on %j', (month, days) => {
  expect(weeksOf(month).map(one => one.day)).toEqual(days)
})

test('the models on offer are of the same class as the truck that is there', async () => {
  await signInAs(cast.salesperson)
  const truck = { predictBuyCarId: 'KL2-100', predictBuyCarName: 'KL2 纯电轻卡 100kWh', buyNum: 2 }
  const selectCustomerItem = { customerId: 1, customerName: '恒远物流', intentionList: [truck] }
  customerData.set({ changeType: '3', selectCustomerItem })
  const page = await mountPage(AddTarget, { visitMonth: '2027-01' })
  const chosen = () => page.findAll('[role=radio][aria-checked=true]').map(one => one.text())
  await expect.poll(chosen).toContain('轻卡')
  await page.choice('重卡').trigger('click')
  expect(chosen()).toContain('重卡')
})

test('a look at a light truck leaves it while heavy ones are on offer for the next', async () => {
  await signInAs(cast.salesperson)
  const truck = { predictBuyCarId: 'KL2-100', predictBuyCarName: 'KL2 纯电轻卡 100kWh', buyNum: 2 }
  const selectCustomerItem = { customerId: 1, customerName: '恒远物流', intentionList: [truck] }
  customerData.set({ changeType: '3', selectCustomerItem })
  const page = await mountPage(AddTarget, { visitMonth: '2027-01' })
  const control = (text: string) =>
    page.findAll('[role=radio], [role=button]').find(one => one.text().startsWith(text))!
  await expect.poll(() => control('轻卡').attributes('aria-checked')).toBe('true')
  await control('重卡').trigger('click')
  await control('需求车型').trigger('click')
  await page
    .findAll('.van-popup button')
    .find(one => one.text() === '确定')!
    .trigger('click')
  expect(control('需求车型').text()).toContain(truck.predictBuyCarName)
})

test.each([
  ['carried over', '', [20, 31]],
  ['moved here by a review', '2027-01', []],
])('a truck that is %s keeps its week, unless the month has none', async (_, buyMonth, days) => {
  await signInAs(cast.salesperson)
  const truck = { predictBuyCarId: 'K', predictBuyCarName: '牵引车', buyNum: 2 }
  const intentionList = [3, 5].map((week, index) => ({ ...truck, week, day: days[index] }))
  const selectCustomerItem = { customerId: 1, customerName: '恒远物流', buyMonth, intentionList }
  customerData.set({ changeType: '3', selectCustomerItem })
  const page = await mountPage(AddTarget, { visitMonth: '2027-01' })
  const weeks = page.findAll('.row').filter(row => row.text().startsWith('预计发车时间'))
  expect(weeks.map(row => row.text())).toEqual([
    '预计发车时间第3周（24 号之前）',
    '预计发车时间请选择预计发车时间',
  ])
})
