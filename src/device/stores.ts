import { SecureStorage } from '@aparajita/capacitor-secure-storage'
import { Preferences } from '@capacitor/preferences'
import { onPhone } from './platform'

/** Where texts lie by key. */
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

const ofBrowser = browserStore(() => localStorage)
const ofTab = browserStore(() => sessionStorage)

/** A tab's own values come last and count, so that two people can be tried out side by side. */
const browserPreferences: Store = {
  load: async () => [...(await ofBrowser.load()), ...(await ofTab.load())],
  set: (key, text) => [ofBrowser, ofTab].forEach(store => store.set(key, text)),
  remove: key => [ofBrowser, ofTab].forEach(store => store.remove(key)),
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
    // This also removes the key that encrypts it, with which Android might write nothing any more either.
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
const secrets = new Set([
  'Token',
  'endedToken',
  'linkedPage',
  'pushClientId',
  'hushbox_upload_session',
  'hushbox_identity_keypair',
])

const plainStore = onPhone ? phonePreferences : browserPreferences
const secretStore = onPhone ? phoneKeystore : ofTab
const storeOf = (key: string) => (secrets.has(key) ? secretStore : plainStore)

/** A full disk, a locked keystore or a browser that forbids it must not stop a page. Answers with the failure. */
async function write(change: () => unknown) {
  try {
    await change()
  } catch (error) {
    console.error('storage:', error)
    return error
  }
}

/** Each text in its store. */
export const texts = {
  async load() {
    const plain = await plainStore.load().catch(unreadable)
    const secret = await secretStore.load().catch(unreadable)
    return [...(plain ?? []), ...(secret ?? [])]
  },
  set: (key: string, text: string) => write(() => storeOf(key).set(key, text)),
  remove: (key: string) => write(() => storeOf(key).remove(key)),
}
