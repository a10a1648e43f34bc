import { expect, it, vi } from 'vitest'
import { switchApps } from '@/testing/page'
import { growingPause } from './growingPause'

it('comes back ever later while that fails, and soon with the user and after what has held', async () => {
  vi.useFakeTimers()
  const pause = growingPause(5000)
  async function paused(meanwhile?: () => Promise<unknown>) {
    const began = Date.now()
    const ends: number[] = []
    void pause().then(() => ends.push(Date.now()))
    await meanwhile?.()
    while (!ends.length) await vi.advanceTimersToNextTimerAsync() // other test files may have left timers
    return (ends[0]! - began) / 1000
  }
  const pauses = async (count: number) => {
    const lengths = []
    while (lengths.length < count) lengths.push(await paused())
    return lengths
  }
  expect(await pauses(5)).toEqual([5, 10, 20, 30, 30])
  expect(await paused(() => switchApps())).toBe(0)
  expect(await paused()).toBe(5) // a connection that has just come back often fails once more
  await switchApps(async () => expect(await pauses(6)).toEqual([10, 20, 40, 80, 160, 300]))
  await vi.advanceTimersByTimeAsync(90_000)
  expect(await paused()).toBe(5)
})
