import { within } from './waiting'

const HB_QUEUE_TIMEOUT_MS = 20_000

/** Ends when all commands so far have ended. */
let hbChain: Promise<unknown> = Promise.resolve()

/**
 * Sends one command at a time. The limit covers waiting and running, and starts again while there is progress. A
 * command that is still waiting when it ends is never sent.
 */
export function hbEnqueue<Answer>(
  command: () => Promise<Answer>,
  limit = HB_QUEUE_TIMEOUT_MS,
  isProgressing = () => false,
) {
  let isSkipped = false
  const turn = hbChain.then(() => (isSkipped ? Promise.reject() : command()))
  const wait = (): Promise<Answer> =>
    within(limit, turn, () => {
      if (isProgressing()) return wait()
      isSkipped = true
      throw { code: 'queue_timeout', message: `Hushbox 串行队列等待超时（${limit}ms），已跳过该命令` }
    })
  const outcome = wait()
  hbChain = Promise.allSettled([hbChain, outcome]).then(() => undefined)
  return outcome
}
