import { expect, test, vi } from 'vitest'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { mountPage, switchApps } from '@/testing/page'
import TripPlan from '@/areas/office/trip/plan/TripPlan.vue'

test('the marks follow the calendar into a new month, also from another that was looked at', async () => {
  vi.setSystemTime('2026-12-31 18:00')
  await signInAs(cast.salesperson)
  const page = await mountPage(TripPlan)
  await page.get('[aria-label=上个月]').trigger('click')
  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  // The plans that the demo has made for the days to come.
  await expect.poll(() => page.get('[aria-label^="2027-01-03"]').text()).toContain('•')
})
