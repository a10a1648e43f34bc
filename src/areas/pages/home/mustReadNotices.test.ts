/*
 * Checks when must-read notices appear and how their reading time runs. The tests move a faked
 * clock and read the seconds left on the button. Being covered by another page must stop the
 * countdown, while a refresh must not restart it.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { noteLineBack } from '@/runtime/lifecycle'
import { refreshPage } from '@/runtime/stack'
import { lookElsewhere, mountPage, switchApps } from '@/testing/page'
import { at, cast, orgs } from '@server/core/cast'
import { breakDown, signInAs } from '@server/testing'
import MustReadNotices from './MustReadNotices.vue'

test('a must-read notice shows once the user is back, where there was no connection before', async () => {
  await signInAs(at(cast.stationManager, orgs.socialStation))
  // Makes the request for the notice's details fail, so nothing shows until the return to the app.
  breakDown(/targetDetail/, 1)
  const page = await mountPage(MustReadNotices)
  expect(page.text()).not.toContain('冬季服务保障安排')
  await switchApps()
  await page.shows('冬季服务保障安排')
})

test('a notice that another page covers is still there to be read', async () => {
  // setTimeout stays real, so waits built on it still end while the clock stands still.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  await signInAs(at(cast.stationManager, orgs.socialStation))
  const page = await mountPage(MustReadNotices)
  const pass = (seconds: number) => (vi.advanceTimersByTime(seconds * 1000), flushPromises())
  const title = () => page.get('h3').text()
  await lookElsewhere(async () => {
    // Five minutes pass under another page, far more than the reading time, and the same notice
    // must remain.
    for (let minute = 0; minute < 5; minute++) await pass(60)
    expect(title()).toBe('冬季服务保障安排')
  })

  // Four seconds leave 1 of 5, so none of the covered minutes counted. One more second brings the
  // next notice.
  await pass(4)
  expect(page.get('article button').text()).toBe('1s')
  await pass(1)
  await expect.poll(title).toBe('外出救援安全须知')
})

test('a notice that is being read begins no new time when the line is back, or a former page has sent its changes', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  await signInAs(at(cast.stationManager, orgs.socialStation))
  const page = await mountPage(MustReadNotices)
  vi.advanceTimersByTime(4000)
  // The clock doesn't move in this loop, so a countdown begun anew would show 5s instead of 1s.
  for (const outdate of [noteLineBack, () => refreshPage(page.page)]) {
    void outdate()
    await flushPromises()
    expect(page.get('article button').text()).toBe('1s')
  }
})
