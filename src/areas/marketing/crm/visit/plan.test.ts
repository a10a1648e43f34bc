import { expect, onTestFinished, test, vi } from 'vitest'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import Plan from './plan.vue'

test('a target that is edited when the month ends stays on the page until that is over', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-31 18:00'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await signInAs(cast.salesperson)
  const page = await mountPage(Plan)
  await expect.poll(() => page.text()).toContain('变更目标')
  await page.tap('变更目标')
  await page.tap('编辑')

  vi.setSystemTime(new Date('2027-01-01 08:00'))
  await switchApps()
  expect(page.text()).toContain('2026年12月')
  await page.tap('取消')
  expect(page.text()).toContain('2027年01月')
})
