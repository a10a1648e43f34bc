/*
 * Checks on a fake clock that `locateWithin` goes on at its limit of 8 s, and whether a place that
 * comes later is still taken.
 */
import { delay } from 'es-toolkit'
import { expect, it, vi } from 'vitest'
import { locateWithin, type LocationRecord, type PlaceSource } from './location'

it.each([
  { after: 7000, lateCounts: false, inTime: true, taken: 1 },
  { after: 9000, lateCounts: false, inTime: false, taken: 0 },
  { after: 9000, lateCounts: true, inTime: false, taken: 1 },
])('goes on by the limit: %o', async ({ after, lateCounts, inTime, taken }) => {
  vi.useFakeTimers()
  // This source doesn't report a bare position first, so `take` counts only the place with its
  // address.
  const source: PlaceSource = () => delay(after).then(() => ({ code: 200, data: {} as LocationRecord }))
  const [take, goOn] = [vi.fn(), vi.fn()]
  void locateWithin(8000, take, { lateCounts, source }).then(goOn)
  await vi.advanceTimersByTimeAsync(8000)
  expect(goOn).toHaveBeenCalledExactlyOnceWith(inTime)
  // Reaches 10 s, past the late answer at 9 s.
  await vi.advanceTimersByTimeAsync(2000)
  expect(take).toHaveBeenCalledTimes(taken)
})
