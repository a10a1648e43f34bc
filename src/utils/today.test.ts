import { expect, it, onTestFinished, vi } from 'vitest'
import { defineComponent, nextTick, type Ref } from 'vue'
import { mountPage } from '@/testing/page'
import { useDay } from './today'

it.each([
  ['moves on with the date when the page is seen again', '', '2026-12-28'],
  ['stays on another day that the user has chosen', '2026-12-20', '2026-12-20'],
])('a day %s', async (_, chosen, shown) => {
  vi.useFakeTimers({ now: new Date('2026-12-27 18:00'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  let day!: Ref<string>
  await mountPage(
    defineComponent(() => {
      day = useDay()
      return () => null
    }),
  )
  expect(day.value).toBe('2026-12-27')
  day.value = chosen || day.value

  vi.setSystemTime(new Date('2026-12-28 08:00'))
  for (const hidden of [true, false]) {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
    document.dispatchEvent(new Event('visibilitychange'))
    await nextTick()
  }
  expect(day.value).toBe(shown)
})
