import { delay } from 'es-toolkit'

/**
 * What another app answers that the user was sent to. Who comes back without a decision may never get an answer: after
 * some more seconds it is "".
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
