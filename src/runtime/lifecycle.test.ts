/*
 * Mounts small pages whose setup registers polling or visibility handlers, then moves time, covers
 * the page or signals a restored connection. The calls counted afterwards show which handlers ran.
 * `polling` leaves setup through an outer variable, so that a test can start it later.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { defineComponent } from 'vue'
import { lookElsewhere, mountPage, switchApps } from '@/testing/page'
import { noteLineBack, onReturn, onShow, usePolling, watchMidnight } from './lifecycle'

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
  polling.start()
  polling.start()
  // The second start replaces the first timer. Rounds begin at 1000 and, after failing at 1500 and
  // pausing, at 2500, so one is under way at 2600.
  await vi.advanceTimersByTimeAsync(2600)
  expect(round).toHaveBeenCalledTimes(2)
  page.unmount()
  polling.start()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(round).toHaveBeenCalledTimes(2)
})

it('leaves the line alone while nobody looks, and asks at once when the user is back', async () => {
  const round = vi.fn()
  let polling!: ReturnType<typeof usePolling>
  await mountPage(defineComponent(() => ((polling = usePolling(round, 1000)), () => null)))
  vi.useFakeTimers()
  polling.start()
  await lookElsewhere(async () => {
    await vi.advanceTimersByTimeAsync(60_000)
    expect(round).not.toHaveBeenCalled()
  })
  // The turn due at 1000 was only noted, and the return runs it without another pause.
  expect(round).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(1000)
  expect(round).toHaveBeenCalledTimes(2)
})

it('tells a return from another page apart from one from another app, or of the line', async () => {
  const heard: string[] = []
  await mountPage(
    defineComponent(() => {
      onShow(() => heard.push('shown'))
      onReturn(() => heard.push('back'))
      return () => null
    }),
  )
  await switchApps()
  noteLineBack()
  // Lets the post-flush watcher handle this while the page is still on top.
  await flushPromises()
  await lookElsewhere(noteLineBack)
  expect(heard).toEqual(['shown', 'shown', 'shown', 'back', 'shown'])
})

it('shows a page anew that the user looks at when midnight passes', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-31 23:50') })
  const timer = watchMidnight()
  onTestFinished(() => {
    // Must come first, since the interval belongs to the fake clock.
    clearInterval(timer)
    vi.useRealTimers()
  })
  // The first tick moves `day` to the fake date before the page mounts. Later, only the tick at
  // 00:00 changes it.
  await vi.advanceTimersByTimeAsync(60_000)
  const shown = vi.fn()
  await mountPage(defineComponent(() => (onShow(shown), () => null)))
  shown.mockClear()
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(shown).toHaveBeenCalledOnce()
})
