import { expect, onTestFinished, test, vi } from 'vitest'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { clockIns } from '@server/marketing/dailyWork'
import { signInAs } from '@server/testing'
import ClockPage from './index.vue'

test('the calendar marks a day on which somebody came late, once it is over', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-16 12:00'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { memberId } = cast.salesperson
  const [first] = clockIns.all(one => one.memberId === memberId)
  for (const { id } of clockIns.all()) clockIns.remove(id)
  for (const clockTime of ['15 07:50:00', '15 17:40:00', '14 08:20:00', '14 17:40:00', '16 08:20:00'])
    clockIns.insert({ ...first, clockTime: `2026-12-${clockTime}` })
  await signInAs(cast.salesperson)
  const page = await mountPage(ClockPage)
  await vi.waitFor(() =>
    expect(page.findAll('[aria-label$=异常]').map(one => one.attributes('aria-label'))).toEqual([
      '2026-12-14 异常',
    ]),
  )
})

test('the photos of a clock-in outlast the app, but not its day', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-16 12:00'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await signInAs(cast.salesperson)
  const open = async () => (await mountPage(ClockPage)).findComponent(PhotoGrid).props('photos')!
  const photos = await open()
  photos.push({ url: 'gate.jpg' })
  await endApp()
  expect(await open()).toEqual([{ url: 'gate.jpg' }])
  await endApp()
  vi.setSystemTime(new Date('2026-12-17 08:00'))
  expect(await open()).toEqual([])
})
