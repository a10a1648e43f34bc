import { AsyncLocalStorage } from 'node:async_hooks'

/** All that the back-end remembers. Users share one; each story and each test has its own. */
export type DataSet = Map<string, unknown>

/** Kept outside the module, which is loaded again when a handler's source has changed. */
const held = globalThis as { korvelData?: { usual: DataSet; chosen: AsyncLocalStorage<DataSet> } }
const { usual, chosen } = (held.korvelData ??= { usual: new Map(), chosen: new AsyncLocalStorage() })

const current = () => chosen.getStore() ?? usual

/** Runs the work in a data set, where the timers and promises that it starts stay, too. */
export const inDataSet = <T>(dataSet: DataSet, work: () => T) => chosen.run(dataSet, work)

export const isUsualDataSet = () => current() === usual

/** Starts over: the demo data is made anew when it is needed. What is open is closed. */
export function clearDataSet() {
  for (const value of current().values()) (value as Partial<Disposable> | undefined)?.[Symbol.dispose]?.()
  current().clear()
}

/**
 * A value that each data set has once, made at its first use. It takes the place of a module's variable where a record
 * can't hold the value: `const chatters = perDataSet('chatters', () => new Map())`.
 */
export function perDataSet<T>(name: string, make: () => T) {
  return () => {
    const dataSet = current()
    if (!dataSet.has(name)) dataSet.set(name, make())
    return dataSet.get(name) as T
  }
}
