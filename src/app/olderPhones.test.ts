import { readFileSync } from 'node:fs'
import { createContext, runInContext } from 'node:vm'
import { expect, it, vi } from 'vitest'

const script = /<script>([^]*?)<\/script>/.exec(readFileSync('index.html', 'utf8'))![1]

/** Calls of methods that older phones don't have. */
const calls = `[
  [3, 1, 2].toSorted(), [3, 1, 2].toSorted((a, b) => b - a), [1, 2].toReversed(), [1, 2, 3].toSpliced(1, 1, 8, 9),
  [1, 2].with(-1, 5), [1, 2, 3, 4].findLast(one => one % 2), [1, 2].findLastIndex(one => one > 5), [].findLast(Boolean),
  Object.hasOwn({ a: 1 }, 'a'), Object.hasOwn({}, 'toString'), Object.keys([1]),
].map(one => JSON.stringify(one)).join()`

const surroundings = () => ({
  AbortController,
  AbortSignal: { prototype: {} },
  DOMException,
  HTMLElement: { prototype: {} },
  setTimeout,
  location: { replace: () => expect.unreachable() },
})

it('gives an older phone the methods that it lacks, with the answers of a newer one', () => {
  const phone = createContext(surroundings())
  const expected = runInContext(calls, phone)
  runInContext(
    `for (const name of ['toSorted', 'toReversed', 'toSpliced', 'with', 'findLast', 'findLastIndex'])
      delete Array.prototype[name]
    delete Object.hasOwn`,
    phone,
  )
  expect(() => runInContext(calls, phone)).toThrow('not a function')
  runInContext(script, phone)
  expect(runInContext(calls, phone)).toBe(expected)
})

it('lets a request end with the first of its signals, and a download with its page', () => {
  vi.useFakeTimers()
  const { AbortSignal } = runInContext(`${script}; globalThis`, createContext(surroundings()))
  const [page, limit] = [new AbortController(), AbortSignal.timeout(10_000)]
  const signal = AbortSignal.any([page.signal, limit])
  const goOn = () => AbortSignal.prototype.throwIfAborted.call(signal)
  goOn()
  page.abort(new Error('left'))
  expect(goOn).toThrow('left')
  expect(AbortSignal.any([limit, page.signal]).aborted).toBe(true)
  vi.advanceTimersByTime(10_000)
  expect(limit.aborted).toBe(true)
})

it('makes a part of the page inert by an attribute', () => {
  const { HTMLElement } = runInContext(`${script}; globalThis`, createContext(surroundings()))
  const sheet = document.createElement('div')
  Object.defineProperty(sheet, 'inert', Object.getOwnPropertyDescriptor(HTMLElement.prototype, 'inert')!)
  for (const isInert of [true, false]) {
    sheet.inert = isInert
    expect([sheet.inert, sheet.matches('[inert]')]).toEqual([isInert, isInert])
  }
})
