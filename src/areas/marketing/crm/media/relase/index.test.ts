/*
 * Checks how the publishing page treats the chosen month: it survives a switch to another app, and
 * a month long past explains why it takes no proof.
 */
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
  // The choice must have taken effect before the switch, or the last check would say nothing about
  // the switch.
  await expect.poll(month).not.toBe(before)
  await switchApps()
  expect(month()).toBe('2026年1月')
})

test('for a month that has gone by without a proof, its user reads that it takes none any more', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Publishing)
  page.getComponent({ name: 'MonthButton' }).vm.$emit('update:modelValue', '2020-01')
  await page.shows('只能上传当前月或上个月的凭证')
})
