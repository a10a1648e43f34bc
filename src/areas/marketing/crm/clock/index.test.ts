/*
 * Tests the clock-in page with a simulated position and, where the day matters, a fixed system
 * time. `openAt` sets the position, mounts the page and waits for its address, so that the tests
 * start from a place already found. The cases turn on what happens in between: the app is left and
 * reopened, the day changes, or an upload, a place or an answer comes late or never.
 */
import { expect, test, vi } from 'vitest'
import { onUse } from '@/device/permissions'
import { simulate } from '@/device/platform'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import LocateButton from '@/kit/places/LocateButton.vue'
import { chooseInBrowser, photo } from '@/testing/files'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { clockIns } from '@server/marketing/dailyWork'
import { holdUp, intercept, loseAnswer, signInAs } from '@server/testing'
import ClockPage from './index.vue'

/**
 * Waits for some text after the label, and for the note about fetching to be gone, since either
 * alone could hold too early.
 */
const located = (page: { text: () => string }) =>
  vi.waitUntil(() => /打卡地点：\S/.test(page.text()) && !page.text().includes('获取地址中'))

/** Opens the page at a place, and returns the photos of the next clock-in. */
async function openAt(latitude: number) {
  simulate({ position: { longitude: 120.2, latitude } })
  const page = await mountPage(ClockPage)
  await located(page)
  // The grid's array is the page's own, so tests add photos by changing it in place. The function
  // reads the prop anew on each call.
  return { page, photos: () => page.findComponent(PhotoGrid).props('photos')! }
}

test('the calendar marks a day on which somebody came late, once it is over', async () => {
  vi.setSystemTime('2026-12-16 12:00')
  const { memberId } = cast.salesperson
  // Kept as a template before the records are removed in the next line.
  const [first] = clockIns.all(one => one.memberId === memberId)
  for (const { id } of clockIns.all()) clockIns.remove(id)
  // Now is noon on the 16th. The 15th began at 07:50 and is fine, the 14th began at 08:20 and is
  // late. The 16th began just as late but is not over, so the 14th alone is marked.
  for (const clockTime of ['15 07:50:00', '15 17:40:00', '14 08:20:00', '14 17:40:00', '16 08:20:00'])
    clockIns.insert({ ...first, clockTime: `2026-12-${clockTime}` })
  await signInAs(cast.salesperson)
  const page = await mountPage(ClockPage)
  await expect
    .poll(() => page.findAll('[aria-label$=异常]').map(one => one.attributes('aria-label')))
    .toEqual(['2026-12-14 异常'])
})

test('whoever has refused his position is asked for it by a tap, and not each time he is back', async () => {
  const asked = vi.fn()
  onUse('ACCESS_FINE_LOCATION', asked)
  await signInAs(cast.salesperson)
  const { page } = await openAt(30.2)
  simulate({ position: 'refused' })
  await switchApps()
  await page.shows('请到系统设置中开启')
  expect(page.text()).toContain('打卡地点：现场照片')
  // Opening the page and coming back to the app have led to one request between them; the tap
  // below makes it two.
  expect(asked).toHaveBeenCalledTimes(1)
  await page.getComponent(LocateButton).trigger('click')
  await expect.poll(() => asked.mock.calls.length).toBe(2)
})

test('the photos of a clock-in outlast the app, but neither their day nor their place', async () => {
  vi.setSystemTime('2026-12-16 12:00')
  await signInAs(cast.salesperson)
  async function take() {
    const { photos } = await openAt(30.2)
    // `splice` empties the array and fills it in place; a new array would not reach the page.
    photos().splice(0, 9, { url: 'gate.jpg' })
    await endApp()
  }
  await take()
  // 0.001 degrees of latitude are about 110 metres, which still counts as the same place. The 0.2
  // degrees further down are about 22 kilometres and do not.
  expect((await openAt(30.201)).photos()).toEqual([{ url: 'gate.jpg' }])
  await take()
  expect((await openAt(30.4)).photos()).toEqual([])
  await take()
  // Same place as before, but the next day, so the date alone discards the photo.
  vi.setSystemTime('2026-12-17 08:00')
  expect((await openAt(30.2)).photos()).toEqual([])
})

test.each([
  ['clocks in there', undefined, '打卡成功'],
  ['tells why there is none', new Response('{}', { status: 500 }), '位置获取失败'],
])('a tap right after the camera waits for the place, and %s', async (_, regeo, told) => {
  await signInAs(cast.salesperson)
  const { page, photos } = await openAt(30.2)
  photos().push({ url: `http://localhost${demoPhoto('早上')}` })
  // The promise runs its function at once, so `answer` is set before it is used; the `!` tells the
  // compiler so.
  let answer!: (regeo?: Response) => void
  const late = new Promise<Response | void>(resolve => (answer = resolve))
  // If `late` resolves to undefined, the request goes on to the test server, which finds the
  // place. A Response replaces that answer.
  intercept(url => (url.includes('getPositionRegeo') ? late : undefined))
  // Coming back from another app, as from the camera, makes the page look for the place again, and
  // that request is held.
  await switchApps()
  await page.tap('打卡')
  answer(regeo)
  await page.shows(told)
})

test.each([
  ['after a tap on 打卡', ['打卡']],
  ['before one', []],
])('a photo that only arrives the next morning, %s, is none of that day', async (_, taps) => {
  vi.setSystemTime('2026-12-16 17:40')
  const { id: memberId } = await signInAs(cast.salesperson)
  const { page, photos } = await openAt(30.2)
  photos().push({ url: `http://localhost${demoPhoto('傍晚')}` })
  // Holds the upload until `arrive` is called, which happens after the day has changed.
  const arrive = holdUp(/upload/)
  await page.get('[aria-label=添加照片]').trigger('click')
  await page.tap('从相册选择')
  await chooseInBrowser(photo())
  const before = clockIns.where('memberId', memberId).length
  for (const text of taps) await page.tap(text)
  // The clock moves while the app is in the background, so the page meets the new day on its
  // return.
  await switchApps(() => vi.setSystemTime('2026-12-17 07:00'))
  await page.shows('2026-12-17 07:00')
  await located(page)
  arrive()
  await vi.waitUntil(() => !page.text().includes('上传中'))
  // After an earlier tap the waiting clock-in has to end in the message by itself; otherwise a tap
  // now brings it up.
  if (!taps.length) await page.tap('打卡')
  await page.shows('请上传图片')
  // Both are gone: the photo that was there the evening before and the one that arrived late.
  expect(photos()).toEqual([])
  expect(clockIns.where('memberId', memberId)).toHaveLength(before)
})

test('a clock-in whose answer got lost keeps its time, though the place is measured again before the next try', async () => {
  vi.setSystemTime('2026-12-16 07:59')
  const { id: memberId } = await signInAs(cast.salesperson)
  const { page, photos } = await openAt(30.2)
  photos().push({ url: `http://localhost${demoPhoto('早上')}` })
  // The clock-in is sent at 07:59, but the page never hears whether it was stored.
  loseAnswer(/clockItem$/)
  await page.tap('打卡')
  vi.setSystemTime('2026-12-16 08:02')
  // About 11 metres away, so the place is measured anew without becoming a different one.
  simulate({ position: { longitude: 120.2, latitude: 30.2001 } })
  await page.getComponent(LocateButton).trigger('click')
  await vi.waitUntil(() => !page.text().includes('获取地址中'))
  await page.tap('打卡')
  await page.shows('打卡成功')
  // The second try is made at 08:02 and must still carry the time of the first.
  expect(clockIns.where('memberId', memberId).at(-1)!.clockTime).toMatch(/07:59/)
})
