/*
 * Checks that the detail page moves its last selectable day when the date changes while it stays
 * open. The page is mounted once; only the clock moves, and the switch between apps must make it
 * look again.
 */
import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import DateRange from '@/kit/form/DateRange.vue'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import Detail from './detail.vue'

test('on a page that was left open overnight, the new day’s figures can be searched for', async () => {
  vi.setSystemTime('2026-12-16 22:00')
  await signInAs(cast.headquarters)
  const page = await mountPage(Detail)
  await page.get('button[aria-label=筛选]').trigger('click')
  // A function, so that the prop is read afresh after the switch.
  const last = () => dayjs(page.getComponent(DateRange).props('max')).format('M-D')
  expect(last()).toBe('12-14')
  vi.setSystemTime('2026-12-17 08:00')
  await switchApps()
  expect(last()).toBe('12-15')
})
