import { texts } from './stores'

/** A copy of all stored values, since reading the stores takes time. */
const memory = new Map<string, string>()

/** Fills the copy in memory. Runs before the app starts. */
export async function loadStorage() {
  memory.clear()
  for (const [key, text] of await texts.load()) memory.set(key, text)
}

/** An unreadable value counts as missing. */
function parse(text: string) {
  try {
    return JSON.parse(text) ?? ''
  } catch {
    return ''
  }
}

/** Stored values by key, without types. For `stored` and for tests. */
export const storage = {
  /** Returns a copy of the value, or "" if there is none. */
  get(key: string): any {
    const text = memory.get(key)
    return text === undefined ? '' : parse(text)
  },
  /** Returns the error if the value couldn't be written. */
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

/** The event that removes a value. Each event also removes the values of those after it in this list. */
type End = 'signOut' | 'switchOrg' | 'restart'

/** Either a value has an end, and belongs to the phone until then, or it has an owner. */
type Lifetime = { until: End; of?: undefined } | { until?: undefined; of?: keyof typeof parts }

/** The ends of all values that were declared since the start, by key. */
const ends: Record<string, End> = {}
/** The key under which all ends are stored, since some values' pages may not have loaded since the start. */
const endingKeys = 'endingKeys'

interface Session {
  userId?: number
  orgId?: number
}

/** A `storage` for the user who is signed in, or was last. */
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
  /** For the user in all organisations. */
  user: storageBy(({ userId }) => `${userId}`),
  /** For the user in one organisation. */
  member: storageBy(({ userId, orgId }) => `${userId}/${orgId}`),
}

/**
 * Declares a value that is kept over restarts, beside the code that uses it. By default, it belongs to the user in the
 * current organisation: another user of the phone never gets it, and it is there when its owner returns. Values that pages
 * leave for each other name their end instead, and those of the phone say so:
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
  /** Returns a copy of the value. An empty text counts as none. */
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
    /** Like `set`, but returns the error if the value couldn't be written. */
    save,
    /** Returns the value and removes it, such as one that another page has left. */
    take() {
      const value = get()
      if (value !== undefined) remove()
      return value
    },
  }
}

/** How long typed text and its files are kept, in milliseconds. */
export const longestAbsence = 21 * 86_400_000

export type Stored<Value> = ReturnType<typeof stored<Value>>

/** Removes the values that end with this event. */
export function endStored(event: End) {
  for (const [key, until] of Object.entries({ ...storage.get(endingKeys), ...ends }))
    if (memory.has(key) && (event === 'signOut' || until !== 'signOut')) storage.remove(key)
}
