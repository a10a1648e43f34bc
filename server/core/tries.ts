import { Refusal } from './refusal'
import { shortLived } from './shortLived'

const allowed = 5
const pause = 10
const failures = shortLived<number>('failures', pause)

/** Refuses a wrong secret, and after five of them for one name every secret for ten minutes. */
export function checkSecret(name: string, isRight: () => boolean, refusal: string) {
  const failed = failures.get(name) ?? 0
  if (failed >= allowed) throw new Refusal(`错误次数过多，请${pause}分钟后再试`, 429)
  if (isRight()) return failures.remove(name)
  failures.put(name, failed + 1)
  throw new Refusal(refusal)
}

/** For a name that has proved itself in another way. */
export const forgetFailures = failures.remove
