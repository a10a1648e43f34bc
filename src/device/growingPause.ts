import { onAppShow } from '@/runtime/lifecycle'

const longest = 5 * 60_000
/** What has held for so long was in order. */
const proof = 60_000

const waiting = new Set<() => void>()
onAppShow(() => waiting.forEach(end => end()))

/**
 * Waits before something comes back after a break, and longer each time that it fails: a network that lets no socket
 * through would else keep the phone awake all day. No wait goes on once the user is back in the app, or the line.
 */
export function growingPause(first: number) {
  let pause = first
  let endedAt = -Infinity
  return () =>
    new Promise<void>(resolve => {
      pause = Date.now() - endedAt > proof ? first : Math.min(pause * 2, longest)
      function end() {
        clearTimeout(timer)
        waiting.delete(end)
        endedAt = Date.now()
        resolve()
      }
      const timer = setTimeout(end, pause)
      waiting.add(end)
    })
}
