import { flushPromises } from '@vue/test-utils'
import { onTestFinished, test, vi } from 'vitest'
import { doubleTap, watchTaps } from '@/runtime/taps'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import OfflineDetection from './offlineDetection.vue'

test('the second half of a double tap leaves what the first has found', async () => {
  watchTaps()
  doubleTap.limit = 0
  onTestFinished(() => void (doubleTap.limit = 300))
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(OfflineDetection)
  await page.get('input').setValue('SX261001')
  const search = page.findAll('button').find(one => one.text() === '搜索')!
  for (const detail of [1, 2]) {
    await search.trigger('click', { detail })
    await flushPromises()
    await page.shows('TBox ID：TB869031101')
  }
})

test('whoever comes back from a tunnel finds what he had searched for', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(OfflineDetection)
  await page.get('input').setValue('SX261001')
  let hangs = true
  intercept(url => (hangs && url.includes('ffline') ? new Promise<never>(() => {}) : undefined))
  await page.tap('搜索')
  hangs = false
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 11_000)
  await switchApps()
  await page.shows('TBox ID：TB869031101')
})
