import { delay } from 'es-toolkit'

/**
 * Waits for the answer of another app that the user was sent to. If he returns without one, the result is "" after so many
 * seconds.
 */
export function untilBack(answer: Promise<string>, seconds: number) {
  const settled = new AbortController()
  const isBack = new Promise<void>(resolve =>
    document.addEventListener('visibilitychange', () => document.hidden || resolve(), {
      signal: settled.signal,
    }),
  )
  const nothing = isBack.then(() => delay(seconds * 1000)).then(() => '')
  return Promise.race([answer, nothing]).finally(() => settled.abort())
}
