/*
 * Runs the dictionary cache against counted fake sources, with the request time faked by moving
 * `Date` alone, so promises still settle normally. The cases follow one entry through its life:
 * asked for, shared by overlapping loads, grown old, failed, or left hanging. The last cases mount
 * a page to see the same recovery through `useDictionary`.
 */
import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { oneByOne } from '@/api/dictionary'
import type { UserRecord } from '@/api/login'
import { useUserStore } from '@/store/modules/user'
import { lookElsewhere, mountPage } from '@/testing/page'
import { loadDictionaries, useDictionary } from './dictionaries'

/**
 * `asked` flattens the calls into one list of codes in the order they were asked, so a repeated
 * code shows up as a second request.
 */
function newSource(dicValue = 'A') {
  const ask = vi.fn(async (dicCode: string) => [{ dicCode, dicValue }])
  return { ask, source: oneByOne(ask), asked: () => ask.mock.calls.flat() }
}

test('only what is missing is asked for, once, and kept by source and organisation', async () => {
  const { source, asked } = newSource()
  // The first call records its request for `a` before it awaits anything, so the second call finds
  // `a` under way and asks for `b` alone.
  const [, both] = await Promise.all([loadDictionaries(source, ['a']), loadDictionaries(source, ['a', 'b'])])
  expect(both).toEqual({ a: [{ dicCode: 'a', dicValue: 'A' }], b: [{ dicCode: 'b', dicValue: 'A' }] })
  await loadDictionaries(source, ['b'])
  expect(asked()).toEqual(['a', 'b'])

  // The cache is keyed by the source object itself, so a second source gets its own `a` although
  // the code is the same.
  expect((await loadDictionaries(newSource('B').source, ['a'])).a[0].dicValue).toBe('B')
  useUserStore().userData = { orgId: 7 } as UserRecord
  await loadDictionaries(source, ['a'])
  expect(asked()).toEqual(['a', 'b', 'a'])
})

test('what has to be of this moment is asked for each time', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { source, asked } = newSource()
  for (const _ of [1, 2]) {
    await loadDictionaries(source, ['a', 'b'], ['b'])
    // An entry in `current` is asked for again only if its age exceeds 0 ms, so the clock has to
    // move between the rounds. `a` is then 1 s old and still fresh.
    vi.setSystemTime(Date.now() + 1000)
  }
  expect(asked()).toEqual(['a', 'b', 'b'])
})

test('a failure is not kept, and old entries serve when new ones cannot be had an hour later', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { ask, source } = newSource()
  ask.mockRejectedValueOnce({ message: '忙' })
  await expect(loadDictionaries(source, ['a'])).rejects.toEqual({ message: '忙' })
  expect((await loadDictionaries(source, ['a'])).a).toHaveLength(1)

  vi.setSystemTime(Date.now() + 3_600_000)
  // At an hour `a` is past the 30 minutes. The failed reload falls back on the old entry but drops
  // its request, so the next load asks at once and gets the empty list.
  ask.mockRejectedValueOnce({ message: '忙' }).mockResolvedValueOnce([])
  expect((await loadDictionaries(source, ['a'])).a).toHaveLength(1)
  expect((await loadDictionaries(source, ['a'])).a).toEqual([])
})

test('a question that hangs is asked anew by the next page, and by none in between', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { ask, source, asked } = newSource()
  ask.mockReturnValueOnce(new Promise(() => {}))
  const hanging = [loadDictionaries(source, ['a']), loadDictionaries(source, ['a'])]
  vi.setSystemTime(Date.now() + 15_000)
  expect((await loadDictionaries(source, ['a'])).a).toHaveLength(1)
  await loadDictionaries(source, ['a'])
  // The early callers share the answer of the renewed request, so they are released too.
  expect((await hanging[0]).a).toHaveLength(1)
  expect([asked(), hanging.length]).toEqual([['a', 'a'], 2])
})

test.each([
  ['has failed', () => Promise.reject({})],
  ['hangs', () => new Promise<never>(() => {})],
])('a page whose dictionary %s asks again when the user comes back to it', async (_, answer) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { ask, source } = newSource('待开机')
  ask.mockImplementationOnce(answer)
  const wrapper = await mountPage(
    defineComponent(() => {
      const entries = useDictionary(source, 'a')
      return () => entries.value[0]?.dicValue
    }),
  )
  expect(wrapper.text()).not.toContain('待开机')
  // Gives the hanging question time to count as stale. The failed one has left no request behind
  // and needs no wait.
  vi.setSystemTime(Date.now() + 15_000)
  await lookElsewhere()
  expect(wrapper.text()).toContain('待开机')
})
