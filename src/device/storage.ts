import { SecureStorage } from '@aparajita/capacitor-secure-storage'
import { Preferences } from '@capacitor/preferences'
import { partition, pick } from 'es-toolkit'
import { onPhone } from './platform'

/** Where texts lie by key. The phone's answers come late, so the app reads a copy in memory. */
interface Store {
  load(): Promise<[key: string, text: string][]>
  set(key: string, text: string): unknown
  remove(key: string): unknown
}

const browserStore = (area: () => Storage): Store => ({
  load: async () => Object.entries(area()),
  set: (key, text) => area().setItem(key, text),
  remove: key => area().removeItem(key),
})

const [ofBrowser, ofTab] = [browserStore(() => localStorage), browserStore(() => sessionStorage)]
const hasOwnCopy = 'hasOwnCopy'

/** The key names the value's owner, after this sign. */
const ownerSign = '@'
const hasOwner = (key: string) => key.includes(ownerSign)

/** And after this one the tab of a browser, for what is still being typed there. */
const tabSign = '#'
let thisTab = ''

/** What closed tabs have left goes on in this one; what open ones hold never does. */
async function inheritFromTabs() {
  const { locks }: { locks?: LockManager } = navigator // which not every browser has
  const open = (await locks?.query())?.held?.map(({ name }) => name)
  thisTab = tabSign + Math.random()
  void locks?.request(thisTab, () => new Promise(() => {})) // held until this one closes
  const isLeft = (key: string) => key.includes(tabSign) && !open?.some(tab => tab && key.endsWith(tab))
  for (const key of [...memory.keys()].filter(isLeft)) {
    const mine = key.split(tabSign)[0] + thisTab
    void storage.set(mine, { ...storage.get(mine), ...storage.get(key) })
    storage.remove(key)
  }
}

/**
 * A token belongs to one tab. So a signed-in tab reads its own copy, whoever signs in beside it. What has an owner is
 * the same in all tabs.
 */
const browserPreferences: Store = {
  async load() {
    const [owned, others] = partition(await ofBrowser.load(), ([key]) => hasOwner(key))
    if (sessionStorage.getItem('Token') && sessionStorage.getItem(hasOwnCopy))
      return [...(await ofTab.load()), ...owned]
    for (const [key, text] of [...others, [hasOwnCopy, 'true']]) await write(() => ofTab.set(key, text))
    return [...others, ...owned]
  },
  set: (key, text) =>
    (hasOwner(key) ? [ofBrowser] : [ofTab, ofBrowser]).forEach(store => store.set(key, text)),
  remove: key => [ofTab, ofBrowser].forEach(store => store.remove(key)),
}

function hearOtherTab({ key, newValue }: StorageEvent) {
  if (!key || !hasOwner(key)) return
  if (newValue === null) memory.delete(key)
  else memory.set(key, newValue)
}

const loadEach = (keys: string[], read: (key: string) => Promise<string | null>) =>
  Promise.all(keys.map(async (key): Promise<[string, string]> => [key, (await read(key)) ?? '']))

const phonePreferences: Store = {
  load: async () =>
    loadEach((await Preferences.keys()).keys, async key => (await Preferences.get({ key })).value),
  set: (key, value) => Preferences.set({ key, value }),
  remove: key => Preferences.remove({ key }),
}

/** What can't be read any more counts as missing: the user signs in again, which writes it anew. */
const unreadable = (error: unknown) => console.error('storage:', error)

async function readSecret(key: string) {
  try {
    return await SecureStorage.getItem(key)
  } catch (error) {
    unreadable(error)
    // With it goes its own key, under which Android might write nothing any more either.
    await SecureStorage.remove(key).catch(unreadable)
    return null
  }
}

const phoneKeystore: Store = {
  load: async () => loadEach(await SecureStorage.keys(), readSecret),
  set: (key, text) => SecureStorage.setItem(key, text),
  remove: key => SecureStorage.remove(key),
}

/** Never written where other programs, or a backup, could read them. In a browser they end with the tab. */
const secrets = new Set(['Token', 'pushClientId', 'hushbox_upload_session', 'hushbox_identity_keypair'])

const plainStore = onPhone ? phonePreferences : browserPreferences
const secretStore = onPhone ? phoneKeystore : ofTab
const storeOf = (key: string) => (secrets.has(key) ? secretStore : plainStore)

const memory = new Map<string, string>()

/** Who was signed in when values got their owners. The older ones are theirs. */
const firstOwner = 'firstOwner'

/** Fills the copy in memory; the app mounts after it. */
export async function loadStorage() {
  memory.clear()
  if (!onPhone) addEventListener('storage', hearOtherTab)
  for (const store of [plainStore, secretStore])
    for (const [key, text] of (await store.load().catch(unreadable)) ?? []) memory.set(key, text)
  if (!onPhone) await inheritFromTabs().catch(unreadable)
  if (!memory.has(firstOwner))
    void storage.set(firstOwner, pick(storage.get('userData'), ['userId', 'orgId']))
}

function parse(text: string) {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** A full disk, a locked keystore or a browser that forbids it must not stop a page: the copy in memory serves. */
async function write(change: () => unknown) {
  try {
    await change()
  } catch (error) {
    console.error('storage:', error)
    return error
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
    return write(() => storeOf(key).set(key, text))
  },
  remove(key: string) {
    memory.delete(key)
    void write(() => storeOf(key).remove(key))
  },
}

/** What ends with the organisation ends with the sign-in too, and what ends with the app ends with both. */
type End = 'signOut' | 'switchOrg' | 'restart'

/** Of the keys that were declared since the start. */
const ends: Record<string, End> = {}
/** Lists the same in the storage: a page that wrote before a restart may not have loaded since. */
const endingKeys = 'endingKeys'

interface Session {
  userId?: number
  orgId?: number
}

/** The same as `storage`, for whoever is signed in, or was last. */
function storageBy(nameOf: (session: Session) => string): typeof storage {
  /**
   * Earlier versions kept the values of all owners under one key, and before that one without an owner. Another tab may
   * have written newer ones.
   */
  function divide(key: string) {
    const value = storage.get(key)
    if (value === '') return
    storage.remove(key)
    const byOwner: object = value.byOwner ?? { [nameOf(storage.get(firstOwner))]: value }
    for (const [owner, own] of Object.entries(byOwner))
      if (!memory.has(key + ownerSign + owner)) void storage.set(key + ownerSign + owner, own)
  }
  function own(key: string) {
    divide(key)
    return key + ownerSign + nameOf(storage.get('userData'))
  }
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
  /** The same, and in a browser only in this tab: another one may show the same page. */
  tab: storageBy(({ userId, orgId }) => `${userId}/${orgId}${thisTab}`),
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
export function stored<Value>(
  key: string,
  { until, of = until ? 'phone' : 'member' }: { until?: End; of?: keyof typeof parts } = {},
) {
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

export type Stored<Value> = ReturnType<typeof stored<Value>>

/** Removes what doesn't outlive this. */
export function endStored(event: End) {
  for (const [key, until] of Object.entries({ ...storage.get(endingKeys), ...ends }))
    if (memory.has(key) && (event === 'signOut' || until !== 'signOut')) storage.remove(key)
}
