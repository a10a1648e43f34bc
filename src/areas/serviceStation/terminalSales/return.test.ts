import { expect, test } from 'vitest'
import QuantityStepper from '@/kit/form/QuantityStepper.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { signInAs } from '@server/testing'
import Return from './return.vue'

test('another part in a return leaves the quantities of the others', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(Return, { id: String(demoSaleId('paid')) })
  await page.shows('退货配件')
  async function choose(place: number) {
    await page.tap('选择配件')
    await page.findAll('[role=option]')[place].trigger('click')
    await page.tap('确认')
    return page.findAllComponents(QuantityStepper).map(one => one.props('modelValue'))
  }
  expect(await choose(0)).toEqual([2])
  await page.getComponent(QuantityStepper).vm.$emit('update:modelValue', 1)
  expect(await choose(1)).toEqual([1, 1])
})
