/*
 * Tests signing in and out and the matters of a day when answers come late, get lost, or the day
 * changes. Two clocks are at work: vi.setSystemTime moves the time of the page, setClock that of
 * the server. Several tests hold an answer back with a promise and release it through arrive()
 * once the page has moved on, to see that older data doesn't win. switchApps makes the page look
 * again, as on return from another app.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { initTripCalendar, saveTripWorkMatters, tripSignClock } from '@/api/office/trip'
import { simulate } from '@/device/platform'
import { shownToast } from '@/runtime/feedback'
import MonthCalendar from '@/kit/form/MonthCalendar.vue'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { http, intercept, loseAnswer, signInAs } from '@server/testing'
import { mountPage, switchApps, type Page } from '@/testing/page'
import TripManage from './TripManage.vue'

// Before five in the morning, the page can show the day before.
beforeEach(() => void vi.setSystemTime('2026-12-16T08:00'))

test('who has signed in signs out next, although he has looked at another app meanwhile', async () => {
  // Sets the place before the page needs it for the sign-in.
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(cast.salesperson)
  const page = await mountPage(TripManage)
  let isLate = false
  let arrive = () => {}
  // Holds back one answer about the day. It is fetched before the sign-in and delivered after it,
  // so it still says that nobody has signed in.
  intercept(async (url, call) => {
    if (!isLate || !url.includes('init-calendar')) return
    // Reset at once, so that the request following the sign-in isn't held back as well.
    isLate = false
    const before = await http(url, call)
    await new Promise<void>(resolve => (arrive = resolve))
    return before
  })
  await expect.poll(() => page.texts('button')).toContain('签到')
  isLate = true
  await switchApps()
  await page.tap('签到')
  await page.shows('打卡成功')
  // The outdated answer comes last; if it were taken over, the button would turn back to '签到'.
  arrive()
  await flushPromises()
  await expect.poll(() => page.texts('button')).toContain('签退')
})

test('who travels can sign in where the server begins a day only if it is asked for without its date', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(cast.salesperson)
  let isBegun = false
  intercept(url => {
    if (!url.includes('init-calendar')) return
    // The day begins with the first request that has no submitDate and stays begun. The base is
    // there because URL can't read a relative address alone.
    isBegun ||= !new URL(url, 'http://localhost').searchParams.get('submitDate')
    // Until then the answer is a success without a day, which leaves the page no id to sign in
    // with.
    if (!isBegun) return Response.json({ code: 200 })
  })
  const page = await mountPage(TripManage)
  await page.tap('签到')
  await page.shows('打卡成功')
})

test('a matter that was just added stays, though the list of the day comes only now', async () => {
  await signInAs(cast.salesperson)
  const date = '2026-12-15'
  const { id: calendarId } = await initTripCalendar({ submitDate: date })
  let arrive = () => {}
  // The list is fetched before the matter is saved and delivered afterwards, so the new matter is
  // missing from it.
  intercept(async (url, call) => {
    if (!url.includes('sc-work-matters/list')) return
    const before = await http(url, call)
    await new Promise<void>(resolve => (arrive = resolve))
    return before
  })
  const page = await mountPage(TripManage)
  // Picks the day as a tap in the calendar would.
  page.findComponent(MonthCalendar).vm.$emit('update:modelValue', date)
  await flushPromises()
  await saveTripWorkMatters({
    calendarId,
    planStartTime: `${date} 09:00`,
    planEndTime: `${date} 10:00`,
    matterTypeId: 4,
    matterSubTypeIdList: [],
    contactName: '',
    contactPhone: '',
    workBrief: '',
    workSummary: '',
    workSummaryRemark: '',
  })
  await switchApps()
  // The list is still held back here, so the matter must have come to the page by another request.
  await page.shows('在途')
  arrive()
  await flushPromises()
  expect(page.text()).toContain('在途')
})

test('who signs in before the clock-in kinds have come need not tap again', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(cast.salesperson)
  let arrive = () => {}
  // Returns undefined after the wait, so the kinds are fetched only once arrive() has been called.
  intercept(async url => {
    if (url.includes('sign-up-config-list')) await new Promise<void>(resolve => (arrive = resolve))
  })
  const page = await mountPage(TripManage)
  await expect.poll(() => page.texts('button')).toContain('签到')
  // The tap comes while the kinds are still unknown; it has to wait for them instead of getting
  // lost.
  await page.tap('签到')
  arrive()
  await page.shows('打卡成功')
})

test('whoever didn’t hear that he has signed in keeps that time, though he taps again somewhere else', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(TripManage)
  await expect.poll(() => page.texts('button')).toContain('签到')
  // The server stores the sign-in at 08:00, but the page hears nothing and reports the network.
  loseAnswer(new RegExp(tripSignClock.path))
  // The second tap is 40 minutes later and at another place, so a sign-in that replaced the first
  // would show in its time.
  for (const [time, longitude, told] of [
    ['08:00', 120.15, '网络'],
    ['08:40', 120.16, '今日已签到'],
  ] as const) {
    setClock(`2026-12-16 ${time}`)
    simulate({ position: { longitude, latitude: 30.27 } })
    await page.tap('签到')
    await expect.poll(() => shownToast.value?.message).toContain(told)
  }
  const { signUpDTOList } = await initTripCalendar({})
  // Exactly one entry, with the first time: the second tap neither added nor changed anything.
  expect(signUpDTOList.map(one => one.time)).toEqual([expect.stringContaining('08:00')])
})

// At 00:30 the day shown depends on the sign-in: an open one keeps the 16th with '签退', otherwise
// the 17th begins with '签到'.
test.each([
  ['who is still signed in signs out of the day before', true, '2026-12-16', '签退'],
  ['who never signed in does so for the new day', false, '2026-12-17', '签到'],
])('after midnight, %s', async (_, hasSignedIn, shown, step) => {
  await signInAs(cast.salesperson)
  const { id: busiId } = await initTripCalendar({})
  const spot = { area: '330106', longitude: 120, latitude: 30, address: '', additionalAddress: '' }
  if (hasSignedIn) await tripSignClock({ ...spot, signUpType: 'CALENDAR', busiId, signUpConfigId: 1 })
  // Tries again until day and button are right together, since they may change one after the
  // other.
  const shows = (page: Page, day: string, button: string) =>
    vi.waitFor(() => {
      expect(page.findComponent(MonthCalendar).props('modelValue')).toBe(day)
      expect(page.texts('button')).toContain(button)
    })
  // One page stays open over midnight and another is opened after it; both have to settle on the
  // same day.
  const leftOpen = await mountPage(TripManage)
  await shows(leftOpen, '2026-12-16', step)
  vi.setSystemTime('2026-12-17T00:30')
  await switchApps()
  await shows(leftOpen, shown, step)
  const opened = await mountPage(TripManage)
  await shows(opened, shown, step)
  // From five o'clock the new day holds in either case, even if nobody has signed out of the old
  // one.
  vi.setSystemTime('2026-12-17T05:00')
  await switchApps()
  await shows(opened, '2026-12-17', '签到')
})

// The page's clock starts at 09:00 and the server's at atHome, so home is 7 hours ahead of Europe
// and 16 ahead of America. The sign-out is shown in home time: 17:30 plus 7 hours gives 00:30, and
// 18:00 plus 16 hours gives 10:00.
test.each([
  ['Europe', 2.35, '2026-12-16T16:00', '2026-12-16T17:30', '00:30'],
  ['America', -118.24, '2026-12-17T01:00', '2026-12-16T18:00', '10:00'],
])(
  'who is in %s signs in and out of his own day, though at home the next has begun',
  async (_, longitude, atHome, evening, time) => {
    simulate({ position: { longitude, latitude: 40 } })
    vi.setSystemTime('2026-12-16T09:00')
    await signInAs(cast.salesperson)
    await initTripCalendar({}) // the demo days go by this date
    setClock(atHome)
    const page = await mountPage(TripManage)
    const shows = (step: string) => expect.poll(() => page.texts('button')).toContain(step)
    await shows('签到')
    await page.tap('签到')
    await shows('签退')
    vi.setSystemTime(new Date(evening))
    await switchApps()
    await flushPromises()
    // At home it is the 17th by now, yet the page must stay with the day on which he signed in.
    await shows('签退')
    await page.tap('签退')
    await page.shows(`签退时间: ${time}`)
  },
)
