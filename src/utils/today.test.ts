/*
 * Mounts a page on the last evening of a year, moves the clock to the next morning and lets the
 * page show again. Periods must follow the calendar unless the user has changed them.
 */
import { expect, it, vi } from 'vitest'
import { defineComponent, type Ref } from 'vue'
import { mountPage, switchApps } from '@/testing/page'
import { useDay, useMonth, useRange } from './today'

/**
 * With the end moved to 2026-12-24, the start must stand still. If it followed the calendar to
 * 2026-12-25, it would pass the end.
 */
function rangeOfOneDay() {
  const { start, end } = useRange([-7, 0], 'day')
  end.value = start.value
  return start
}

it.each([
  ['a day moves on with the date when the page is seen again', useDay, '2026-12-31', '', '2027-01-01'],
  ['so does yesterday', () => useDay(-1), '2026-12-30', '', '2026-12-31'],
  ['so does the month before', () => useMonth(-1), '2026-11', '', '2026-12'],
  ['a month does, too', useMonth, '2026-12', '', '2027-01'],
  ['the last week does', () => useRange([-7, 0], 'day').start, '2026-12-24', '', '2026-12-25'],
  ['a range whose end was chosen stays whole', rangeOfOneDay, '2026-12-24', '', '2026-12-24'],
  ['a day stays on another that the user has chosen', useDay, '2026-12-31', '2026-12-20', '2026-12-20'],
])('%s', async (_, usePresent, present, chosen, shown) => {
  vi.setSystemTime('2026-12-31 18:00')
  let period!: Ref<string>
  await mountPage(
    defineComponent(() => {
      period = usePresent()
      return () => null
    }),
  )
  expect(period.value).toBe(present)
  // The chosen 2026-12-20 differs from the day's own value, so the new date doesn't replace it.
  period.value = chosen || period.value

  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  expect(period.value).toBe(shown)
})
