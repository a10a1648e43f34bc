import { now } from './clock'
import { collection, outsideTransaction } from './database'
import { digest, newSecret } from './secret'

/**
 * Things that are good for some minutes, such as PINs and tickets. Each lies under a key of its own. A refusal
 * undoes nothing here: a wrong try stays counted, and a used ticket used.
 */
export function shortLived<T>(kind: string, minutes: number) {
  const entries = collection<{ key: string; until: number; value: T }>(kind)

  const removeAll = (matches: Parameters<typeof entries.all>[0]) =>
    outsideTransaction(() => entries.all(matches).forEach(({ id }) => entries.remove(id)))

  function remove(key: string) {
    const stored = digest(key)
    removeAll(one => one.key === stored)
  }

  /** Replaces what lies under the key. What is still good stays, however much there is. */
  function put(key: string, value: T) {
    const stored = digest(key)
    const time = now()
    removeAll(one => one.key === stored || one.until <= time)
    outsideTransaction(() => entries.insert({ key: stored, until: time + minutes * 60_000, value }))
  }

  function get(key: string) {
    const stored = digest(key)
    const entry = entries.find(one => one.key === stored)
    return entry && entry.until > now() ? entry.value : undefined
  }

  return {
    /** How many of these values are still good. */
    count: (matches: (value: T) => boolean) =>
      entries.all(({ until, value }) => until > now() && matches(value)).length,
    put,
    get,
    remove,
    /** Answers once. */
    take(key: string) {
      const value = get(key)
      remove(key)
      return value
    },
    /** Puts the value under a new key that only its holder knows. */
    issue(value: T) {
      const ticket = newSecret()
      put(ticket, value)
      return ticket
    },
    removeWhere: (matches: (value: T) => boolean) => removeAll(one => matches(one.value)),
  }
}
