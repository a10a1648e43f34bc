import { expect, test } from 'vitest'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { mountPage, switchApps } from '@/testing/page'
import Publishing from './index.vue'

test('the chosen month stays while its user answers a call', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Publishing)
  const month = () => page.get('.list-period').text()
  const before = month()
  page.getComponent({ name: 'MonthButton' }).vm.$emit('update:modelValue', '2026-01')
  await expect.poll(month).not.toBe(before)
  await switchApps()
  expect(month()).toBe('2026年1月')
})
