/*
 * Checks how the profile page changes months when the network fails or is slow. The sheet's
 * confirm event is emitted directly, which spares the tests the picking of a month.
 */
import dayjs from 'dayjs'
import { expect, it } from 'vitest'
import DateSheet from '@/kit/sheets/DateSheet.vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { holdUp, loseAnswer, signInAs } from '@server/testing'
import index from './index.vue'

it('says so when another month fails to load, and keeps the former', async () => {
  await signInAs(cast.engineer)
  const page = await mountPage(index)
  const thisMonth = dayjs().format('YYYY-MM')
  // Set up after the mount, as it is meant for the request that the other month causes.
  loseAnswer(/getMyPortraitShop/)
  page.findComponent(DateSheet).vm.$emit('confirm', dayjs().subtract(1, 'month').format('YYYY-MM'))
  await expect.poll(() => shownToast.value?.message).toBe('网络超时')
  expect(page.text()).toContain(thisMonth)
})

it('turns to the month that was chosen before a slow line had brought the first', async () => {
  await signInAs(cast.engineer)
  const arrive = holdUp()
  const page = await mountPage(index)
  const lastMonth = dayjs().subtract(1, 'month').format('YYYY-MM')
  page.findComponent(DateSheet).vm.$emit('confirm', lastMonth)
  // Answers are let through only after the choice, so a late first month must not win over it.
  arrive()
  await page.shows(lastMonth)
})
