import { now } from './clock'
import { collection, transaction } from './database'
import { perDataSet } from './dataSet'
import { Registry } from './registry'

const running = collection<{ kind: string; data: unknown; due: number }>('slowWork')
const kinds = new Registry<string, (data: any) => unknown>('slow work')

/**
 * Declares work that takes some seconds, and returns the function that starts it:
 *
 *     const startCheck = slowWork<{ id: number }>('voiceCheck', 5, ({ id }) => voices.update(id, { passed: true }))
 *
 * No timer runs: the work is finished before the first request after its time. So it outlives a restart, is undone
 * with a refused call, and a test only moves the clock.
 */
export function slowWork<Data>(kind: string, seconds: number, finish: (data: Data) => unknown) {
  kinds.add(kind, finish)
  return (data: Data) => void running.insert({ kind, data, due: now() + seconds * 1000 })
}

const queue = perDataSet('slowWork', () => ({ done: Promise.resolve() }))

/** Finishes the work whose time has come. A request that comes meanwhile waits for that, too. */
export const finishDueWork = () => (queue().done = queue().done.then(finishAll))

async function finishAll() {
  const next = () => running.all(({ due }) => due <= now()).sort((a, b) => a.due - b.due)[0]
  for (let work = next(); work; work = next()) {
    const { id, kind, data } = work
    try {
      await transaction(() => {
        running.remove(id)
        return kinds.get(kind)!(data)
      })
    } catch (error) {
      running.remove(id) // or it would fail before every request
      console.error(error)
    }
  }
}
