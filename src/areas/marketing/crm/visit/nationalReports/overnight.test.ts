import { expect, test, vi } from 'vitest'
import { salesCast } from '@server/marketing/cast'
import { signInAs } from '@server/testing'
import { mountPage, switchApps } from '@/testing/page'
import Home from './index.vue'

test('a report of today that is left open overnight moves on to the new day, and its scores stay by month', async () => {
  vi.setSystemTime('2026-12-31 18:00')
  await signInAs(salesCast.administrator)
  const page = await mountPage(Home)
  const buttons = () => page.texts('button')
  await expect.poll(buttons).toContain('12月31日')
  // The first button with this name belongs to the branches.
  const byMonth = () =>
    page
      .findAll('button')
      .filter(one => one.text() === '月')
      .at(1)
  await expect.poll(() => byMonth()?.exists()).toBe(true)
  await byMonth()!.trigger('click')
  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  await expect.poll(buttons).toContain('1月1日')
  await expect.poll(() => byMonth()?.attributes('aria-pressed')).toBe('true')
})
