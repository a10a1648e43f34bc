import { inForeground, onAppShow } from '@/runtime/lifecycle'

/** The longest pause: short while the user is in the app. */
const longest = () => (inForeground.value ? 30_000 : 5 * 60_000)
/** A connection that has lasted so many milliseconds was successful. */
const successfulAfter = 60_000

/** The pauses under way, each with a function that ends it. */
const pauses = new Set<() => void>()
onAppShow(() => pauses.forEach(end => end()))

/**
 * Returns a function that waits before connecting again. The pause doubles with each failure, to save the battery. It ends
 * when the user returns to the app, or the connection is back, and is then short again.
 */
export function growingPause(first: number) {
  let next = first
  let endedAt = 0
  return () =>
    new Promise<void>(resolve => {
      const wasConnected = Date.now() - endedAt > successfulAfter
      const length = wasConnected ? first : Math.min(next, longest())
      next = length * 2
      const timer = setTimeout(end, length)
      pauses.add(endEarly)
      function end() {
        pauses.delete(endEarly)
        endedAt = Date.now()
        resolve()
      }
      function endEarly() {
        clearTimeout(timer)
        end()
        next = first
      }
    })
}
