import { isRefusal } from '@/api/operation'
import { dayText } from '@/utils/dates'
import { sentSoFar } from './repeats'

/** Without an answer by then, a question may have got lost, as in a tunnel: whoever looks again asks again. */
const patience = 10_000

/**
 * A question to a server, which can be put `again` where it hangs. The first answer counts, also a refusal. Any other
 * failure does only if no other question is on its way.
 */
export function repeatable<Answer>(ask: () => Promise<Answer>) {
  const moment = () => `${sentSoFar()} ${dayText()}`
  const began = moment()
  let askedAt: number
  let onWay = 0
  let put!: () => Promise<void>
  const answer = new Promise<Answer>((resolve, reject) => {
    put = async () => {
      askedAt = Date.now()
      onWay++
      try {
        resolve(await ask())
        askedAt = Infinity
      } catch (error) {
        if (!--onWay || isRefusal(error)) reject(error)
      }
    }
    void put()
  })
  return {
    answer,
    again: () => Date.now() - askedAt > patience && void put(),
    /** Until a page begins or ends to send something, or midnight passes. */
    knowsAll: () => began === moment(),
  }
}
