import { texts } from './stores'

/** What lies in the stores, whose answers come late. */
const memory = new Map<string, string>()

/** Fills the copy in memory; the app mounts after it. */
export async function loadStorage() {
  memory.clear()
  for (const [key, text] of await texts.load()) memory.set(key, text)
}

/** What can't be read counts as missing, or the same text would fail its page each time. */
function parse(text: string) {
  try {
    return JSON.parse(text) ?? ''
  } catch {
    return ''
  }
}

/** Values by name, without types: for `stored` below, and for tests. */
export const storage = {
  /** The value as it was stored, or "" for a missing key. Each call answers with a copy of its own. */
  get(key: string): any {
    const text = memory.get(key)
    return text === undefined ? '' : parse(text)
  },
  /** Answers with the failure, if the value couldn't be written. */
  set(key: string, value: unknown) {
    const text = JSON.stringify(value ?? '')
    memory.set(key, text)
    return texts.set(key, text)
  },
  remove(key: string) {
    memory.delete(key)
    void texts.remove(key)
  },
}

/** What ends with the organisation ends with the sign-in too, and what ends with the app ends with both. */
type End = 'signOut' | 'switchOrg' | 'restart'

/** A value either has an end, and is the phone's until then, or belongs to somebody. */
type Lifetime = { until: End; of?: undefined } | { until?: undefined; of?: keyof typeof parts }

/** When values end, by their keys, as far as they were declared since the start. */
const ends: Record<string, End> = {}
/** The same list in the storage: the page that wrote a value before a restart may not have loaded since. */
const endingKeys = 'endingKeys'

interface Session {
  userId?: number
  orgId?: number
}

/** The same as `storage`, for whoever is signed in, or was last. */
function storageBy(nameOf: (session: Session) => string): typeof storage {
  const own = (key: string) => `${key}@${nameOf(storage.get('userData'))}`
  return {
    get: key => storage.get(own(key)),
    set: (key, value) => storage.set(own(key), value),
    remove: key => storage.remove(own(key)),
  }
}

const parts = {
  phone: storage,
  /** In all their organisations. */
  user: storageBy(({ userId }) => `${userId}`),
  /** In one organisation. */
  member: storageBy(({ userId, orgId }) => `${userId}/${orgId}`),
}

/**
 * Declares a value that is kept over restarts, beside the code that uses it. It belongs to the user in their
 * organisation, so the next person on the phone never gets it, and it is there again when they come back. Hand-overs
 * between pages name their end instead, and what belongs to the phone says so:
 *
 *     const draft = stored<Draft>('feedbackDraft')
 *     const chosenTruck = stored<Truck>('chosenTruck', { until: 'switchOrg' })
 *     const answer = stored<Id>('answer', { until: 'restart' }) // of a page that comes back
 *     const language = stored<Language>('language', { of: 'phone' })
 */
export function stored<Value>(key: string, { until, of = until ? 'phone' : 'member' }: Lifetime = {}) {
  if (until) ends[key] = until
  const part = parts[of]
  const remove = () => part.remove(key)
  /** Each call answers with a copy of its own. An empty text counts as nothing. */
  function get(): Value | undefined {
    const value = part.get(key)
    return value === '' ? undefined : value
  }
  async function save(value: Value | undefined) {
    if (value === undefined) return remove()
    if (until === 'restart') return void memory.set(key, JSON.stringify(value))
    const listed = storage.get(endingKeys)
    if (until && listed[key] !== until) storage.set(endingKeys, { ...listed, [key]: until })
    return part.set(key, value)
  }
  return {
    get,
    remove,
    set: (value: Value | undefined) => void save(value),
    /** As `set`, for who has to know: answers with the failure, if the value won't outlive the app. */
    save,
    /** The value, which is then gone: how a page takes what another one left for it. */
    take() {
      const value = get()
      if (value !== undefined) remove()
      return value
    },
  }
}

/** What was typed, and the files beside it, wait for a user who is on leave for two weeks. */
export const longestAbsence = 21 * 86_400_000

export type Stored<Value> = ReturnType<typeof stored<Value>>

/** Removes what doesn't outlive this. */
export function endStored(event: End) {
  for (const [key, until] of Object.entries({ ...storage.get(endingKeys), ...ends }))
    if (memory.has(key) && (event === 'signOut' || until !== 'signOut')) storage.remove(key)
}
