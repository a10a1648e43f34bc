/*
 * Tests the text of the countdown, also for time that has run over, and the columns of the day
 * picker.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import DayBar from './DayBar.vue'
import { countdownText } from './days'

// Hours don't turn into days: 259,199 seconds give 71 hours.
test.each([
  [259_199_000, '71时59分59秒'],
  [0, '0时0分0秒'],
  [-3_723_000, '已超1时2分3秒'],
])('%i ms are left', (left, text) => expect(countdownText(left)).toBe(text))

test('a report is chosen by its day, not by the minute', async () => {
  const page = await mountPage(() => h(DayBar, { modelValue: '2026-03-05' }))
  await page.get('.grow').trigger('click')
  await flushPromises()
  expect(page.findAll('.van-picker-column')).toHaveLength(3)
})
