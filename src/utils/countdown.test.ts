/*
 * Checks that the countdown goes by the clock and not by the number of ticks. It runs in a mounted
 * page, since it registers a hook for unmounting.
 */
import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { mountPage } from '@/testing/page'
import { useCountdown } from './countdown'

test('a minute lasts a minute, though the phone sleeps', async () => {
  vi.useFakeTimers()
  const { left, start } = await new Promise<ReturnType<typeof useCountdown>>(resolve => {
    void mountPage(defineComponent(() => (resolve(useCountdown()), () => null)))
  })
  start(60)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(left.value).toBe(50)
  // Moves the clock by an hour without running the timers. Counting ticks would leave about 49
  // seconds here.
  vi.setSystemTime(Date.now() + 3_600_000)
  await vi.advanceTimersByTimeAsync(1000)
  expect(left.value).toBe(0)
})
