import { delay } from 'es-toolkit'

/** Returns milliseconds, positive also after the phone's clock was put back. */
export const timeSince = (time: number) => Math.abs(Date.now() - time)

/** Waits for the work, or calls `late` once the time is up. The work itself goes on. */
export function within<Done, Late>(time: number, work: Promise<Done>, late: () => Late) {
  let timer: ReturnType<typeof setTimeout>
  const limit = new Promise(resolve => (timer = setTimeout(resolve, time))).then(late)
  return Promise.race([work, limit]).finally(() => clearTimeout(timer))
}

/** Calls `look` every 200 ms until it returns something or the time is up. */
export async function waitFor<Value>(look: () => Value, time: number) {
  const deadline = Date.now() + time
  while (!look() && Date.now() < deadline) await delay(200)
  return look()
}

/** Returns a timer that each new setting replaces. */
export function oneTimer() {
  let timer: ReturnType<typeof setTimeout> | undefined
  function clear() {
    clearTimeout(timer)
    timer = undefined
  }
  return {
    clear,
    isSet: () => timer !== undefined,
    set(time: number, run: () => unknown) {
      clear()
      timer = setTimeout(() => (clear(), run()), time)
    },
  }
}
