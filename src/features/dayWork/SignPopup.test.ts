/*
 * Opens the clock-in popup on a small host page, with a replaceable place and a mocked `send`, and
 * checks which photos and which position survive an interruption. The first test ends the app
 * between two openings, while the others switch to another app and move the clock and the phone's
 * longitude meanwhile. What counts is the photo list after reopening, or the record that reaches
 * `send`.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, useTemplateRef } from 'vue'
import type { SignClockRecord } from '@/api/clockIn'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import SignPopup from './SignPopup.vue'

const spot = { longitude: 120.1512, latitude: 30.2712, area: '', address: '', addressJson: '' }
const step = { id: 1, signUpName: '到达', sortNum: 0 }

const send = vi.fn<(clock: SignClockRecord) => Promise<void>>(async () => {})

async function openClock(locate: () => Partial<typeof spot>) {
  const page = await mountPage(
    defineComponent(() => {
      const popup = useTemplateRef<InstanceType<typeof SignPopup>>('popup')
      return () => [
        h('button', { onClick: () => popup.value!.open(step) }, '打卡'),
        h(SignPopup, {
          ref: 'popup',
          signUpType: 'MATTER',
          busiId: 1,
          // Calls the test's function at each search and spreads its result last, so a longitude
          // that changes after opening shows up only if the popup searches again.
          locate: async () => ({ ...spot, location: '市心北路857号', ...locate() }),
          send,
        }),
      ]
    }),
  )
  await page.tap('打卡')
  // This is the popup's own list, so adding to it stands for taking a photo.
  return { page, photos: page.findComponent(PhotoGrid).props('photos')! }
}
const clock = async (place = {}) => (await openClock(() => place)).photos

test("a clock-in's photos are there again after the phone has ended the app, on that day and at that place", async () => {
  vi.setSystemTime('2026-12-16T10:00')
  await signInAs(cast.serviceAdvisor)
  const take = async () => {
    const photos = await clock()
    // Replaces whatever was restored, so each round leaves exactly one photo behind.
    photos.splice(0, 9, { url: 'arrival.jpg' })
    await flushPromises()
    await endApp()
  }
  await take()
  // A shift of 0.0004 degrees of latitude is about 44 metres and counts as the same place, while
  // 30.4 below is some 14 kilometres away.
  expect(await clock({ latitude: 30.2716 })).toEqual([{ url: 'arrival.jpg' }])
  await take()
  expect(await clock({ latitude: 30.4 })).toEqual([])
  await take()
  vi.setSystemTime('2026-12-17T10:00')
  expect(await clock()).toEqual([])
})

test.each([
  [20, 120.1512],
  [600, 120.3],
])(
  'a clock-in that is made %i seconds later, after a call, tells where its user is by then',
  async (seconds, where) => {
    // Only the date is faked, so real timers still drive the polling of `waitUntil`.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-16T10:00') })
    await signInAs(cast.serviceAdvisor)
    let longitude = 120.1512
    const { page, photos } = await openClock(() => ({ longitude }))
    photos.push({ url: 'arrival.jpg' })
    longitude = 120.3
    await switchApps(() => vi.setSystemTime(Date.now() + seconds * 1000))
    await page.tap('确认')
    await vi.waitUntil(() => send.mock.calls.length)
    expect(send.mock.lastCall![0]).toMatchObject({ longitude: where, picList: ['arrival.jpg'] })
  },
)

test('a clock-in tells the present place after a refusal, and the same one after a lost answer', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-16T10:00') })
  await signInAs(cast.serviceAdvisor)
  let longitude = 120.1512
  const { page, photos } = await openClock(() => ({ longitude }))
  photos.push({ url: 'arrival.jpg' })
  const told: number[] = []
  const refusal = { status: 400, message: '不在打卡范围内' }
  // The refusal makes the second attempt search again after just a minute, giving 120.2512. Errors
  // without a status leave open whether the clock-in arrived, so the third attempt repeats
  // 120.2512 even ten minutes later, when the phone is at 120.3512.
  for (const [error, minutes] of [
    [refusal, 1],
    [{}, 10],
    [{}, 10],
  ] as const) {
    // Without clearing, the wait below would end at once on the call of the previous round.
    send.mockClear().mockRejectedValueOnce(error)
    await page.tap('确认')
    await vi.waitUntil(() => send.mock.calls.length)
    told.push(send.mock.lastCall![0].longitude)
    longitude += 0.1
    await switchApps(() => vi.setSystemTime(Date.now() + minutes * 60_000))
  }
  expect(told).toEqual([120.1512, 120.2512, 120.2512])
})
