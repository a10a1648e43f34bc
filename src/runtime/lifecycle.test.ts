import { expect, it, onTestFinished, vi } from 'vitest'
import { defineComponent } from 'vue'
import { mountPage } from '@/testing/page'
import { usePolling } from './lifecycle'

it('polls on after a failure, and no more after its page, even with a round under way', async () => {
  const round = vi.fn(() => new Promise((_, reject) => setTimeout(reject, 500)))
  let polling!: ReturnType<typeof usePolling>
  const page = await mountPage(
    defineComponent(() => {
      polling = usePolling(round, 1000)
      return () => null
    }),
  )
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  polling.start()
  polling.start()
  await vi.advanceTimersByTimeAsync(2600)
  expect(round).toHaveBeenCalledTimes(2)
  page.unmount()
  polling.start()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(round).toHaveBeenCalledTimes(2)
})
