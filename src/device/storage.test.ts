import { expect, onTestFinished, test, vi } from 'vitest'
import { enterApp, leaveApp, refusal } from '@/testing/phone'
import { loadStorage, storage, stored } from './storage'

test.each([
  ['switchOrg', ['kept', 'ofUser']],
  ['signOut', ['kept']],
] as const)(
  '%s ends its keys, also those of a page that has not loaded since the restart',
  async (event, left) => {
    stored<number>('kept', { of: 'phone' }).set(1)
    stored<number>('ofUser', { until: 'signOut' }).set(0)
    stored<number>('ofOrg', { until: 'switchOrg' }).set(3)
    stored<number>('ofPages', { until: 'restart' }).set(4)
    expect([storage.get('ofOrg'), storage.get('ofPages')]).toEqual([3, 4])

    const restarted = await vi.importActual<typeof import('./storage')>('./storage?restarted')
    await restarted.loadStorage()
    expect(restarted.storage.get('ofPages')).toBe('')
    restarted.endStored(event)
    expect(['kept', 'ofUser', 'ofOrg'].filter(key => restarted.storage.get(key) !== '')).toEqual(left)
  },
)

test('a value is there for its owner alone', async () => {
  const signIn = (userId: number, orgId: number) => storage.set('userData', { userId, orgId })
  const [draft, push] = [stored<string>('draft'), stored<string>('push', { of: 'user' })]
  const seen = () => [draft.get(), push.get()]
  signIn(1, 11)
  draft.set('mine')
  push.set('mine')
  signIn(2, 11)
  expect(seen()).toEqual([undefined, undefined])
  draft.set('theirs')
  signIn(1, 12)
  expect(seen()).toEqual([undefined, 'mine'])
  signIn(1, 11)
  expect(seen()).toEqual(['mine', 'mine'])
  draft.remove()
  signIn(2, 11)
  expect(draft.take()).toBe('theirs')
})

class Tab {
  [key: string]: unknown
  getItem = (key: string) => this[key] ?? null
  setItem = (key: string, text: string) => void (this[key] = text)
  removeItem = (key: string) => void delete this[key]
}

test('two windows of a browser keep what belongs to their users, also for each other', async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  localStorage.clear()
  async function openWindow(userId: number, left = {}) {
    vi.stubGlobal('sessionStorage', Object.assign(new Tab(), left))
    vi.resetModules()
    const { loadStorage, storage, stored } = await import('./storage')
    await loadStorage()
    const signIn = (user: number) => storage.set('userData', { userId: user, orgId: 11 })
    signIn(userId)
    return { draft: stored<string>('draft'), signIn }
  }
  const first = await openWindow(1)
  const second = await openWindow(2)
  first.draft.set('of the first')
  second.draft.set('of the second')
  const key = 'draft@2/11'
  dispatchEvent(new StorageEvent('storage', { key, newValue: localStorage.getItem(key) }))
  first.signIn(2)
  expect(first.draft.get()).toBe('of the second')
  expect([(await openWindow(1)).draft.get(), (await openWindow(2)).draft.get()]).toEqual([
    'of the first',
    'of the second',
  ])
})

test('a copied tab holds its own input, and the next one goes on with what closed tabs have left', async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  localStorage.clear()
  const held: LockInfo[] = []
  const request = async (name: string) => void held.push({ name })
  vi.stubGlobal('navigator', { locks: { request, query: async () => ({ held }) } })
  async function openTab() {
    vi.resetModules()
    const { loadStorage, stored } = await import('./storage')
    await loadStorage()
    return stored<object>('typed', { of: 'tab' })
  }
  const first = await openTab()
  first.set({ a: 1 })
  const copy = await openTab()
  expect(copy.get()).toBeUndefined()
  copy.set({ b: 2 })
  expect(first.get()).toEqual({ a: 1 })
  held.splice(0)
  expect((await openTab()).get()).toEqual({ a: 1, b: 2 })
})

test.each(['{"userId":1,"or', 'null'])('%s counts as missing', async text => {
  localStorage.clear()
  sessionStorage.clear()
  localStorage.setItem('userData', text)
  await loadStorage()
  expect(stored('userData', { of: 'phone' }).get()).toBeUndefined()
})

class FullStorage {
  getItem() {}
  setItem() {
    throw new DOMException('full', 'QuotaExceededError')
  }
}
test.each([
  ['full', new FullStorage()],
  ['forbidden', undefined],
])('an app whose storage is %s starts, and knows what it is told until it ends', async (_, area) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => void vi.unstubAllGlobals())
  storage.set('language', 'en')
  vi.stubGlobal('sessionStorage', area)
  await loadStorage()
  storage.set('theme', 'dark')
  expect([storage.get('language'), storage.get('theme')]).toEqual([area ? 'en' : '', 'dark'])
})

test('one secret that the keystore has lost the key of leaves the others, the app, and the next sign-in', async () => {
  onTestFinished(leaveApp)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const broken = new Set(['Token'])
  const values = new Map([['pushClientId', '"push-1"']])
  const SecureStorage = {
    keys: async () => [...broken, ...values.keys()],
    async getItem(key: string) {
      if (broken.has(key)) throw refusal('osError', 'An OS error occurred (InvalidKeyException)')
      return values.get(key) ?? null
    },
    async setItem(key: string, text: string) {
      if (broken.has(key)) throw refusal('osError', 'An OS error occurred (InvalidKeyException)')
      values.set(key, text)
    },
    remove: async (key: string) => broken.delete(key),
  }
  enterApp('android', {
    '@capacitor/preferences': {
      Preferences: { keys: async () => ({ keys: ['userData'] }), get: async () => ({ value: '{}' }) },
    },
    '@aparajita/capacitor-secure-storage': { SecureStorage },
  })
  const phone = await import('./storage')
  await phone.loadStorage()
  expect(['Token', 'pushClientId'].map(phone.storage.get)).toEqual(['', 'push-1'])
  expect(await phone.storage.set('Token', 'new')).toBeUndefined()
  expect(values.get('Token')).toBe('"new"')
})
