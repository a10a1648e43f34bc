import { expect, test } from 'vitest'
import { changeTypes } from '@/api/monthPlans'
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

const truck = { predictBuyCarId: 'KL2-100', predictBuyCarName: 'KL2 纯电轻卡 100kWh', buyNum: 2 }

/** The form of a customer who is in the plan for January. */
async function openTarget(demand: object) {
  await signInAs(cast.salesperson)
  const selectCustomerItem = { customerId: 1, customerName: '恒远物流', ...demand }
  customerData.set({ changeType: changeTypes.edit, selectCustomerItem })
  return mountPage(AddTarget, { visitMonth: '2027-01' })
}

test('the models on offer are of the class of the truck that is there, and a look at another class leaves it', async () => {
  const page = await openTarget({ intentionList: [truck] })
  const classes = () => page.texts('[role=radio][aria-checked=true]')
  await expect.poll(classes).toContain('轻卡')
  await page.choice('重卡').trigger('click')
  expect(classes()).toContain('重卡')
  await page.row('需求车型').trigger('click')
  await page.tap('确定')
  expect(page.row('需求车型').text()).toContain(truck.predictBuyCarName)
})

test.each([
  ['carried over', '', [20, 31]],
  ['moved here by a review', '2027-01', []],
])('a truck that is %s keeps its week, unless the month has none', async (_, buyMonth, days) => {
  const intentionList = [3, 5].map((week, index) => ({ ...truck, week, day: days[index] }))
  const page = await openTarget({ buyMonth, intentionList })
  const weeks = page.findAll('.row').filter(row => row.text().startsWith('预计发车时间'))
  expect(weeks.map(row => row.text())).toEqual([
    '预计发车时间第3周（24 号之前）',
    '预计发车时间请选择预计发车时间',
  ])
})
