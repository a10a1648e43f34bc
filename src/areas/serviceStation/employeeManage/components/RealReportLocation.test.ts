import { expect, it, onTestFinished } from 'vitest'
import { LocationService } from '@/services/positionReports'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { loseAnswer, signInAs } from '@server/testing'
import RealReportLocation from './RealReportLocation.vue'

it('starts the reports', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(RealReportLocation)
  await page.get('[role=switch]').trigger('click')
  await expect.poll(() => page.get('[role=switch]').attributes('aria-checked')).toBe('true')
})

it('says that the reports did not start when the answer got lost', async () => {
  await signInAs(cast.serviceAdvisor)
  loseAnswer(/loc-switch/)
  const page = await mountPage(RealReportLocation)
  await expect.poll(() => page.find('[role=switch]').exists()).toBe(true)
  await page.get('[role=switch]').trigger('click')
  await expect.poll(() => page.text()).toContain('操作失败')
  expect(page.get('[role=switch]').attributes('aria-checked')).toBe('false')
})

it('shows the reports that go on after the app has started again', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(RealReportLocation)
  await expect.poll(() => page.find('[role=switch]').exists()).toBe(true)
  onTestFinished(LocationService.stopService)
  await LocationService.startService()
  await expect.poll(() => page.get('[role=switch]').attributes('aria-checked')).toBe('true')
})
