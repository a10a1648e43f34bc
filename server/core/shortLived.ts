import { now, storyName } from './clock'
import { collection } from './database'
import { digest, newSecret } from './secret'

/** The oldest go first. Stories have clocks of their own, so what has expired can't be told from here. */
const keptAtMost = 1000

/** Things that are good for some minutes, such as PINs and tickets. Each lies under a key of its own. */
export function shortLived<T>(kind: string, minutes: number) {
  const entries = collection<{ key: string; until: number; value: T }>(kind)

  const find = (key: string) => {
    const stored = digest(`${storyName()} ${key}`)
    return { stored, entry: entries.find(one => one.key === stored) }
  }

  function remove(key: string) {
    const { entry } = find(key)
    if (entry) entries.remove(entry.id)
  }

  /** Replaces what lies under the key. */
  function put(key: string, value: T) {
    const { stored, entry } = find(key)
    if (entry) entries.remove(entry.id)
    entries.insert({ key: stored, until: now() + minutes * 60_000, value })
    for (const old of entries.all().slice(0, -keptAtMost)) entries.remove(old.id)
  }

  function get(key: string) {
    const { entry } = find(key)
    return entry && entry.until > now() ? entry.value : undefined
  }

  return {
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
    removeWhere(matches: (value: T) => boolean) {
      for (const { id } of entries.all(one => matches(one.value as T))) entries.remove(id)
    },
  }
}
