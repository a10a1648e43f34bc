/*
 * Tests that the marks of the trip calendar keep up with the clock and with plans saved outside
 * the page. The time is set before the page is mounted, and the change happens while the user is
 * away, so the marks can only be right if they are loaded again on return.
 */
import { expect, test, vi } from 'vitest'
import { saveTripPlan } from '@/api/office/trip'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { lookElsewhere, mountPage, switchApps } from '@/testing/page'
import TripPlan from '@/areas/office/trip/plan/TripPlan.vue'

test('the marks follow the calendar into a new month, also from another that was looked at', async () => {
  vi.setSystemTime('2026-12-31 18:00')
  await signInAs(cast.salesperson)
  const page = await mountPage(TripPlan)
  // The calendar shows November when the new year begins, so it has to leave a month that was not
  // the current one either.
  await page.get('[aria-label=上个月]').trigger('click')
  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  // The plans that the demo has made for the days to come.
  await expect.poll(() => page.get('[aria-label^="2027-01-03"]').text()).toContain('•')
})

test('the day of a plan whose save got no answer is marked once its user is back in the calendar', async () => {
  vi.setSystemTime('2026-12-16 08:00')
  await signInAs(cast.salesperson)
  const page = await mountPage(TripPlan)
  const day = () => page.get('[aria-label^="2026-12-27"]').text()
  // Some mark has to be there first; before the plans have loaded, the 27th would be unmarked in
  // any case.
  await page.shows('•')
  expect(day()).not.toContain('•')
  // The plan is saved past the page, which therefore gets no word of it, just as with a lost
  // answer.
  await lookElsewhere(() =>
    saveTripPlan({
      planStartTime: '2026-12-27 09:00',
      planEndTime: '2026-12-27 10:00',
      matterTypeId: 4,
      matterTypeName: '',
      matterrSubTypeIdList: [],
      contactName: '',
      contactPhone: '',
      planTime: '',
      remarks: '',
      reminderType: '',
      autoConvertToMatter: '',
      syncToFeishu: false,
    }),
  )
  await expect.poll(day).toContain('•')
})
