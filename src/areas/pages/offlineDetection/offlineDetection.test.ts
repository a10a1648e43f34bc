/*
 * Checks that a search left hanging when the connection drops is made good once the user returns
 * to the app.
 */
import { test, vi } from 'vitest'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import OfflineDetection from './offlineDetection.vue'

test('whoever comes back from a tunnel finds what he had searched for', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(OfflineDetection)
  await page.get('input').setValue('SX261001')
  let hangs = true
  intercept(url => (hangs && url.includes('ffline') ? new Promise<never>(() => {}) : undefined))
  await page.tap('搜索')
  hangs = false
  // Sets the clock 11 seconds ahead, so the search looks long overdue when the app comes back.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 11_000)
  await switchApps()
  await page.shows('TBox ID：TB869031101')
})
