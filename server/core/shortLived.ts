import { now } from './clock'
import { collection, outsideTransaction } from './database'
import { digest, newSecret } from './secret'

/**
 * Declares values that are valid for some minutes, such as PINs and tickets, each under its own key. They also change
 * when the call is refused: a used ticket stays used.
 */
export function shortLived<T>(kind: string, minutes: number) {
  const entries = collection<{ key: string; until: number; value: T }>(kind)

  const removeAll = (matches: Parameters<typeof entries.all>[0]) =>
    outsideTransaction(() => entries.all(matches).forEach(({ id }) => entries.remove(id)))

  function remove(key: string) {
    const stored = digest(key)
    removeAll(one => one.key === stored)
  }

  /** Stores a value under this key, and removes all expired values. */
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
    /** How many values that match are still valid. */
    count: (matches: (value: T) => boolean) =>
      entries.all(({ until, value }) => until > now() && matches(value)).length,
    put,
    get,
    remove,
    /** Returns the value, and removes it. */
    take(key: string) {
      const value = get(key)
      remove(key)
      return value
    },
    /** Stores the value under a new secret key, and returns the key. */
    issue(value: T) {
      const ticket = newSecret()
      put(ticket, value)
      return ticket
    },
    removeWhere: (matches: (value: T) => boolean) => removeAll(one => matches(one.value)),
  }
}
