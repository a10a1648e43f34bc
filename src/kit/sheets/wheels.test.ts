/*
 * Checks which time `DateSheet` confirms, with the clock set to a fixed moment. The first test
 * turns wheels one after another and confirms in between, so each step builds on the last; the
 * second looks at the opening position beyond a limit.
 */
import { mapValues } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import DateSheet from './DateSheet.vue'

test('a plan for now begins now, and one for another day or hour on the hour', async () => {
  vi.setSystemTime('2026-12-16 10:12')
  const chosen = vi.fn()
  const page = await mountPage(() => h(DateSheet, { show: true, min: 'now', onConfirm: chosen }))
  const confirmed = async () => {
    await page.tap('确定')
    return chosen.mock.lastCall?.[0]
  }
  const turn = (entry: string) =>
    page
      .findAll('.van-picker-column__item')
      .find(one => one.text() === entry)!
      .trigger('click')
  expect(await confirmed()).toBe('2026-12-16 10:12:00')
  await turn('18日')
  expect(await confirmed()).toBe('2026-12-18 10:00:00')
  // The minute is turned before the hour and must survive that: 14:30, not 14:00.
  await turn('30分')
  await turn('14时')
  expect(await confirmed()).toBe('2026-12-18 14:30:00')
  // Back on the first day the limit is 10:12 again. Minute 30 lies after it and stays, which gives
  // 10:30.
  await turn('16日')
  await turn('10时')
  expect(await confirmed()).toBe('2026-12-16 10:30:00')
})

test.each([
  [
    'on 30 December, an end after a start in January',
    '2026-12-30',
    { min: '2027-01-04 08:30' },
    '2027-01-04',
  ],
  [
    'on 2 January, a start before an end in December',
    '2027-01-02',
    { max: '2026-12-20 18:00' },
    '2026-12-20',
  ],
])('%s opens on the nearest day', async (_, today, limits, nearest) => {
  vi.setSystemTime(`${today} 16:20`)
  const chosen = vi.fn()
  const within = mapValues(limits as Record<string, string>, time => +new Date(time))
  const page = await mountPage(() => h(DateSheet, { show: true, ...within, onConfirm: chosen }))
  await page.tap('确定')
  // Only the day moves to the limit. 16:20 is kept, as it lies after 08:30 in the first case and
  // before 18:00 in the second.
  expect(chosen.mock.lastCall?.[0]).toBe(`${nearest} 16:20:00`)
})
