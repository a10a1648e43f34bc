import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import { salesCast } from '@server/marketing/cast'
import { signInAs } from '@server/testing'
import ReportFilters from './ReportFilters.vue'

test('the wheel of months opens at the month that the button names', async () => {
  await signInAs(salesCast.administrator)
  const page = await mountPage(() =>
    h(ReportFilters, { kinds: ['date'], queryDate: '2026-12-20', modelValue: { buyMonth: 1 } }),
  )
  await page.tap('1月')
  await flushPromises()
  expect(page.get('.van-picker-column__item--selected').text()).toBe('2027年01月')
})
