import { delay } from 'es-toolkit'

/**
 * The answer of another app to which the user was sent. If he comes back without a decision, there may never be one: so
 * many seconds later it counts as "".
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
