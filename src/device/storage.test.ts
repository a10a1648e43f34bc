import { expect, test, vi } from 'vitest'
import { storage, stored } from './storage'

test.each([
  ['switchOrg', ['kept', 'ofUser']],
  ['signOut', ['kept']],
] as const)(
  '%s ends its keys, also those of a page that has not loaded since the restart',
  async (event, left) => {
    stored<number>('kept').set(1)
    stored<number>('ofUser', { until: 'signOut' }).set(0)
    stored<number>('ofOrg', { until: 'switchOrg' }).set(3)
    expect(storage.get('ofOrg')).toBe(3)

    const restarted = await vi.importActual<typeof import('./storage')>('./storage?restarted')
    await restarted.loadStorage()
    restarted.endStored(event)
    expect(['kept', 'ofUser', 'ofOrg'].filter(key => restarted.stored(key).get() !== undefined)).toEqual(left)
  },
)
