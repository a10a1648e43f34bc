import { isRefusal } from '@/api/operation'

/** Without an answer by then, a question may have got lost, as in a tunnel: whoever looks again asks again. */
const patience = 10_000

/**
 * A question to a server, which can be put `again` where it hangs. The first answer counts, also a refusal. Any other
 * failure does only if no other question is on its way.
 */
export function repeatable<Answer>(ask: () => Promise<Answer>) {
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
  return { answer, again: () => Date.now() - askedAt > patience && void put() }
}
