import { inForeground, onAppShow } from '@/runtime/lifecycle'

/** The longest pause: short while the user is in the app. */
const longest = () => (inForeground.value ? 30_000 : 5 * 60_000)
/** A connection that has lasted so long was successful. */
const proof = 60_000

const waiting = new Set<() => void>()
onAppShow(() => waiting.forEach(end => end()))

/**
 * Returns a function that waits before connecting again. The pause doubles with each failure, to save the battery. It ends
 * when the user returns to the app, or the connection is back, and is then short again.
 */
export function growingPause(first: number) {
  let pause = first
  let endedAt = -Infinity
  return () =>
    new Promise<void>(resolve => {
      pause = Date.now() - endedAt > proof ? first : Math.min(pause * 2, longest())
      function end(time = -Infinity) {
        clearTimeout(timer)
        waiting.delete(end)
        endedAt = time
        resolve()
      }
      const timer = setTimeout(() => end(Date.now()), pause)
      waiting.add(end)
    })
}
