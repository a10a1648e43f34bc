/*
 * Runs one scenario against two components that list trucks, the plan's cards and the customer's
 * requirement: removing an entered truck needs a confirmation, removing a blank one doesn't.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, reactive } from 'vue'
import RequirementRows from '@/features/customerBook/tabs/RequirementRows.vue'
import { mountPage } from '@/testing/page'
import TruckCards from './TruckCards.vue'

const truck = (predictBuyCarName: string) => ({ predictBuyCarId: '', predictBuyCarName, buyNum: '2' })

test.each([
  ['plan', (trucks: ReturnType<typeof truck>[]) => h(TruckCards, { trucks, models: [] })],
  [
    "customer's requirement",
    (truckRefResps: ReturnType<typeof truck>[]) =>
      h(RequirementRows, { requirement: { truckRefResps } as never, models: [] }),
  ],
])('a truck that was entered leaves a %s only after a question', async (_, show) => {
  // The array is reactive and shared with the component, so removals show both on the page and
  // here.
  const trucks = reactive([truck('KT6'), truck('KT8')])
  const page = await mountPage({ render: () => show(trucks) })
  async function remove(answer: string) {
    await page.get('[aria-label^=移除]').trigger('click')
    await flushPromises()
    await page.tap(answer)
  }
  await remove('取消')
  expect(trucks).toHaveLength(2)
  await remove('确定')
  expect(trucks.map(one => one.predictBuyCarName)).toEqual(['KT8'])
  await page.get('.van-button--primary').trigger('click')
  // Index 1 is the blank truck just added after KT8. No question is answered here, so a dialog
  // would leave two trucks.
  await page.findAll('[aria-label^=移除]')[1].trigger('click')
  await flushPromises()
  expect(trucks).toHaveLength(1) // nothing was lost with the blank one
})
