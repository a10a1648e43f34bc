import { isRefusal } from '@/api/operation'
import { dayText } from '@/utils/dates'
import { sendVersion } from './repeats'

/** After so many milliseconds without an answer, a request may be lost, as in a tunnel. */
const patience = 10_000

/**
 * A load that can be sent `again` while it hangs. The first answer or refusal counts. It fails only once no request is under
 * way.
 */
export function askable<Answer>(ask: () => Promise<Answer>) {
  const state = () => `${sendVersion()} ${dayText()}`
  const began = state()
  let sentAt: number
  let pending = 0
  let send!: () => Promise<void>
  const answer = new Promise<Answer>((resolve, reject) => {
    send = async () => {
      sentAt = Date.now()
      pending++
      try {
        resolve(await ask())
        sentAt = Infinity
      } catch (error) {
        if (!--pending || isRefusal(error)) reject(error)
      }
    }
    void send()
  })
  return {
    answer,
    again: () => Date.now() - sentAt > patience && void send(),
    /** False once a page has begun or ended to send something, or the day has changed. */
    isCurrent: () => began === state(),
  }
}
