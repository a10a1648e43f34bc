import { expect, test } from 'vitest'
import DateRow from '@/kit/form/DateRow.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { breakDown, signInAs } from '@server/testing'
import Calculator from './index.vue'

test('the bonus of one period never stands under another whose figures failed to load', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(Calculator)
  await page.shows('累计提奖')
  const recover = breakDown(/getPartBonusStatistics/)
  page.getComponent(DateRow).vm.$emit('update:modelValue', '2026-05')
  await page.shows('加载失败')
  expect(page.text()).not.toContain('累计提奖')
  recover()
  await page.tap('重试')
  await page.shows('累计提奖')
})
