import { inForeground, onAppShow } from '@/runtime/lifecycle'

/** While the user may be waiting for it, and else. */
const longest = () => (inForeground.value ? 30_000 : 5 * 60_000)
/** A connection that has held for so long was in order. */
const proof = 60_000

const waiting = new Set<() => void>()
onAppShow(() => waiting.forEach(end => end()))

/**
 * Waits before something comes back after a break, and longer each time that it fails: a network that lets no socket
 * through would else keep the phone awake all day. Once the user is back in the app, or the line, the wait is over, and
 * the next one short again: a new line may not carry yet.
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
