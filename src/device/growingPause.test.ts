import { expect, it, onTestFinished, vi } from 'vitest'
import { switchApps } from '@/testing/page'
import { growingPause } from './growingPause'

it('comes back ever later while that fails, but at once with the user, and soon after what has held', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const pause = growingPause(5000)
  async function paused(meanwhile = () => vi.advanceTimersToNextTimerAsync() as Promise<unknown>) {
    const began = Date.now()
    const over = pause()
    await meanwhile()
    await over
    return (Date.now() - began) / 1000
  }
  expect([await paused(), await paused(), await paused()]).toEqual([5, 10, 20])
  expect(await paused(() => switchApps())).toBe(0)
  await vi.advanceTimersByTimeAsync(90_000)
  expect(await paused()).toBe(5)
})
