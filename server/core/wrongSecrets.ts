import { callerAddress } from './development'
import { Refusal } from './refusal'
import { currentCall } from './serve'
import { shortLived } from './shortLived'

const pauseMinutes = 10
const failures = shortLived<number>('failures', pauseMinutes)
const countOf = (key: string) => failures.get(key) ?? 0

/**
 * How many wrong secrets a name may have: from one address, so that no stranger locks its owner out, and from all
 * addresses together.
 */
function limitsOf(name: string): [key: string, most: number][] {
  const call = currentCall()
  return [
    [`${name} from ${call && callerAddress(call.http)}`, 5],
    [name, 20],
  ]
}

/**
 * Refuses a wrong password or PIN. After too many of them for a name, even the right one is refused for ten minutes.
 */
export function checkSecret(name: string, isRight: () => boolean, refusal: string) {
  const limits = limitsOf(name)
  if (limits.some(([key, most]) => countOf(key) >= most))
    throw new Refusal(`错误次数过多，请${pauseMinutes}分钟后再试`, 429)
  if (isRight()) return forgetFailures(name)
  for (const [key] of limits) failures.put(key, countOf(key) + 1)
  throw new Refusal(refusal)
}

/** Forgets the wrong secrets of a name whose owner has proved himself, here or in another way. */
export const forgetFailures = (name: string) => limitsOf(name).forEach(([key]) => failures.remove(key))
