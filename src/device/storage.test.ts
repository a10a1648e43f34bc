import { KeychainAccess } from '@aparajita/capacitor-secure-storage'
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

test('an iPhone that loads the app anew while it is locked signs nobody out', async () => {
  onTestFinished(leaveApp)
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  let isLocked = true
  const items = new Map([['Token', { text: '"t1"', access: KeychainAccess.whenUnlocked }]]) // as of a former version
  let access = KeychainAccess.whenUnlocked
  const SecureStorage = {
    setDefaultKeychainAccess: async (wished: KeychainAccess) => void (access = wished),
    async getItem(key: string) {
      const item = items.get(key)
      return isLocked && item?.access === KeychainAccess.whenUnlocked ? undefined : item?.text
    },
    setItem: async (key: string, text: string) => void items.set(key, { text, access }),
  }
  async function start() {
    enterApp('ios', {
      '@capacitor/preferences': { Preferences: { keys: async () => ({ keys: [] }) } },
      '@aparajita/capacitor-secure-storage': { SecureStorage },
    })
    const { loadStorage: load, storage: values } = await import('./storage')
    return { loading: load(), values }
  }
  const first = await start()
  await new Promise(resolve => setTimeout(resolve))
  isLocked = false
  hidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
  await first.loading
  expect(first.values.get('Token')).toBe('t1')

  isLocked = true
  hidden.mockReturnValue(true)
  const second = await start()
  await second.loading
  expect(second.values.get('Token')).toBe('t1')
})
