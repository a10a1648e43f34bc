import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import '@server/app'
import { cast, demoPerson } from './cast'
import { allCollections, collection, transaction } from './database'
import { derived } from './derived'
import { clearDataSet } from './dataSet'
import { members } from './people'
import { shortLived } from './shortLived'

const fruits = collection<{ name: string }>('testFruits', () => [{ id: 1, name: 'apple' }, { name: 'pear' }])
const tries = shortLived<number>('testTries', 5)

/** Returns all names, after checking that `where` finds the same records as a search. */
function names() {
  for (const name of ['apple', 'pear', 'quince', 'plum', 'fig'])
    expect(fruits.where('name', name)).toEqual(fruits.all(one => one.name === name))
  return fruits.all().map(({ name }) => name)
}

function changeAll() {
  expect(names()).toEqual(['apple', 'pear'])
  fruits.remove(1)
  const { id } = fruits.only({ name: 'pear' })
  for (const name of ['fig', 'quince']) fruits.update(id, { name })
  transaction(() => fruits.insert({ name: 'plum' }))
  tries.put('key', 1)
}

function refuse(): never {
  throw new Error('refused')
}

describe.each(['memory', 'a file'])('records in %s', place => {
  /** Writes to a file, and returns a function that plays a restart. */
  function start() {
    if (place === 'memory') return () => {}
    const folder = mkdtempSync(join(tmpdir(), 'korvel-'))
    vi.stubEnv('KORVEL_DATA', join(folder, 'test.db'))
    onTestFinished(() => {
      vi.unstubAllEnvs()
      clearDataSet() // or the next test file writes into the removed folder
      rmSync(folder, { recursive: true })
    })
    return clearDataSet
  }

  it('keep all changes of a transaction, and never give an id again', () => {
    const restart = start()
    transaction(changeAll)
    const { id } = fruits.insert({ name: 'fig' })
    fruits.remove(id)
    restart()
    expect(names()).toEqual(['quince', 'plum'])
    expect(fruits.insert({ name: 'fig' }).id).toBeGreaterThan(id)
  })

  it.each([
    ['throws', () => (changeAll(), refuse())],
    ['rejects', () => Promise.resolve().then(changeAll).then(refuse)],
  ])('keep only the seed and the count of tries when the work %s', async (_, work) => {
    const restart = start()
    await expect(async () => transaction(work)).rejects.toThrow('refused')
    expect(names()).toEqual(['apple', 'pear'])
    restart()
    expect(names()).toEqual(['apple', 'pear'])
    expect(tries.get('key')).toBe(1)
  })

  it('keep what a timer writes after its transaction', async () => {
    const restart = start()
    await new Promise(done => void transaction(() => setTimeout(() => done(fruits.insert({ name: 'fig' })))))
    restart()
    expect(names()).toContain('fig')
  })
})

it('finds several records with one value in the order of their ids, also one that is put back', () => {
  expect(names()).toHaveLength(2)
  const { id: later } = fruits.insert({ name: 'apple' })
  expect(() => transaction(() => (fruits.remove(1), refuse()))).toThrow('refused')
  expect(fruits.where('name', 'apple').map(({ id }) => id)).toEqual([1, later])
})

it('works out anew what follows from records once one of these has changed, or has been put back', () => {
  const baskets = collection<object>('testBasketsOfFruit')
  const workOut = vi.fn<() => number>(() => fruits.all().length)
  const count = derived('testCount', workOut)
  const doubled = derived('testDouble', () => 2 * count())
  expect(doubled()).toBe(4)
  const addOne = () => (fruits.insert({ name: 'fig' }), expect(doubled()).toBe(6), refuse())
  expect(() => transaction(addOne)).toThrow('refused')
  expect(doubled()).toBe(4)
  workOut.mockClear()
  baskets.insert({})
  expect(doubled()).toBe(4)
  expect(workOut).not.toHaveBeenCalled()
})

it('hands out records that change by an update alone, with all that they hold', () => {
  const baskets = collection<{ fruits: string[] }>('testFullBaskets', () => [{ fruits: ['fig'] }])
  expect(() => baskets.all()[0].fruits.push('plum')).toThrow(TypeError)
  expect(() => baskets.insert({ fruits: ['fig'] }).fruits.pop()).toThrow(TypeError)
})

it('takes no id from a record that is inserted', () => {
  expect(fruits.insert({ ...fruits.get(1)!, name: 'fig' }).id).not.toBe(1)
  expect(names()).toEqual(['apple', 'pear', 'fig'])
})

it('leaves nothing of a seed that fails, and tries it again', () => {
  const ending = vi.fn<() => object[]>(() => [{}]).mockImplementationOnce(refuse)
  const baskets = collection('testBaskets', () => (fruits.insert({ name: 'fig' }), ending()))
  expect(() => baskets.all()).toThrow('refused')
  expect(baskets.all()).toHaveLength(1)
  expect(names()).toEqual(['apple', 'pear', 'fig'])
})

it.each([
  ['collection', () => collection('testFruits')],
  ['id', () => demoPerson({ id: cast.salesperson.userId, name: '', jobs: [] })],
  ['phone number', () => demoPerson({ id: 1, phone: cast.salesperson.phone, name: '', jobs: [] })],
])('refuses a second %s of the same name', (_, declare) => {
  expect(declare).toThrow('declared twice')
})

it("counts a number's wrong tries however many others there are", () => {
  for (let number = 0; number <= 1100; number++) tries.put(String(number), 5)
  expect(tries.get('0')).toBe(5)
})

it('seeds every collection, whichever is needed first', () => {
  vi.setSystemTime(new Date()) // stops the clock, since some seeds depend on the time
  const sizesWhen = (order: ReturnType<typeof allCollections>) => {
    clearDataSet()
    for (const one of order) one.all()
    return Object.fromEntries(allCollections().map(one => [one.kind, one.all().length]))
  }
  expect(sizesWhen(allCollections().toReversed())).toEqual(sizesWhen(allCollections()))
  expect(members.get(cast.salesperson.memberId)?.name).toBe(cast.salesperson.name)
})
