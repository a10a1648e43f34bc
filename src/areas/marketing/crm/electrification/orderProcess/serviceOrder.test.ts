/*
 * Checks how a typed plate is tidied and parted from its province.
 */
import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import ServiceOrder from './serviceOrder.vue'

// The second plate names no province, so 浙 stands, and its eighth character is cut: "a12345d9"
// becomes "A12345D".
test.each([
  ['沪a·12345d', '沪', 'A12345D'],
  ['a12345d9', '浙', 'A12345D'],
])('of %s, the plate has the province %s and the number %s', async (typed, province, number) => {
  await signInAs(cast.salesperson)
  const page = await mountPage(ServiceOrder)
  const box = page.get<HTMLInputElement>('[placeholder=请输入完整车牌号]')
  await box.setValue(typed)
  expect([page.row('车牌号码').get('button').text(), box.element.value]).toEqual([province, number])
})
