import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import { salesCast } from '@server/marketing/cast'
import { signInAs } from '@server/testing'
import ReportFilters from './ReportFilters.vue'

const stands = (page: Awaited<ReturnType<typeof mountPage>>) =>
  page.texts('.van-picker-column__item--selected, [aria-selected=true]')

test.each([
  ['.drop-button', ['2027年01月']],
  ['[aria-label=选择年月]', ['2027年', '1月']],
])('the choices behind %s open at the month that is chosen', async (button, month) => {
  await signInAs(salesCast.administrator)
  const page = await mountPage(() =>
    h(ReportFilters, { kinds: ['date'], queryDate: '2026-12-20', modelValue: { buyMonth: 1 } }),
  )
  await page.get(button).trigger('click')
  await flushPromises()
  expect(stands(page)).toEqual(month)
})

test('the wheels of places open at the city whose customers are shown', async () => {
  await signInAs(salesCast.administrator)
  const page = await mountPage(() =>
    h(ReportFilters, { kinds: ['city'], modelValue: {}, placeName: '浙江省-宁波市' }),
  )
  await page.tap('浙江省-宁波市')
  await expect.poll(() => stands(page)).toEqual(['浙江省', '宁波市'])
})
