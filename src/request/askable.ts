import { isRefusal } from '@/api/operation'
import { dayText } from '@/utils/dates'
import { sendVersion } from './repeats'

/** Without an answer by then, a question may have got lost, as in a tunnel. */
const patience = 10_000

/**
 * A load that can be asked for `again` while it hangs. The first answer counts, also a refusal. Any other failure does only if
 * nothing else is on its way.
 */
export function askable<Answer>(ask: () => Promise<Answer>) {
  const moment = () => `${sendVersion()} ${dayText()}`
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
    isCurrent: () => began === moment(),
  }
}
