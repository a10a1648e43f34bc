import { expect, it, onTestFinished } from 'vitest'
import { simulate } from '@/device/platform'
import { LocationService } from '@/services/positionReports'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, loseAnswer, signInAs } from '@server/testing'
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
  await page.shows('操作失败')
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

it('says why the server has ended the reports, and not to switch them on again', async () => {
  await signInAs(cast.serviceAdvisor)
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  let refuse!: () => void
  const refusal = new Promise<void>(resolve => (refuse = resolve))
  intercept(async url => {
    if (url.includes('spot/add')) await refusal
  })
  const page = await mountPage(RealReportLocation)
  await expect.poll(() => page.find('[role=switch]').exists()).toBe(true)
  await LocationService.startService('ended on another phone')
  const isOn = () => page.get('[role=switch]').attributes('aria-checked')
  await expect.poll(isOn).toBe('true')
  refuse()
  await expect.poll(isOn).toBe('false')
  expect(page.text()).toContain('实时定位已在别处关闭或重新开启')
})
