import { callerAddress } from './development'
import { Refusal } from './refusal'
import { currentCall } from './serve'
import { shortLived } from './shortLived'

const pause = 10
const failures = shortLived<number>('failures', pause)
const countOf = (key: string) => failures.get(key) ?? 0

/** How many tries a name has from one place, so that no stranger keeps its owner out, and from all places together. */
function limitsOf(name: string): [key: string, most: number][] {
  const call = currentCall()
  return [
    [`${name} from ${call && callerAddress(call.http)}`, 5],
    [name, 20],
  ]
}

/** Refuses a wrong secret, and after too many of them for one name every secret for ten minutes. */
export function checkSecret(name: string, isRight: () => boolean, refusal: string) {
  const limits = limitsOf(name)
  if (limits.some(([key, most]) => countOf(key) >= most))
    throw new Refusal(`错误次数过多，请${pause}分钟后再试`, 429)
  if (isRight()) return forgetFailures(name)
  for (const [key] of limits) failures.put(key, countOf(key) + 1)
  throw new Refusal(refusal)
}

/** For a name that has proved itself, here or in another way. */
export const forgetFailures = (name: string) => limitsOf(name).forEach(([key]) => failures.remove(key))
