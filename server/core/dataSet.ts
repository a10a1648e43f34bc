import { AsyncLocalStorage } from 'node:async_hooks'

/** All that the back-end remembers. Users share one; each story and each test has its own. */
export type DataSet = Map<string, unknown>

/** A changed handler reloads these modules; the data outlives them. */
const held = globalThis as { korvelData?: { usual: DataSet; chosen: AsyncLocalStorage<DataSet> } }
const { usual, chosen } = (held.korvelData ??= { usual: new Map(), chosen: new AsyncLocalStorage() })

const current = () => chosen.getStore() ?? usual

/** Timers and promises that the work starts stay in the data set. */
export const inDataSet = <T>(dataSet: DataSet, work: () => T) => chosen.run(dataSet, work)

export const isUsualDataSet = () => current() === usual

/** Starts over: the demo data is made anew when it is needed. */
export const clearDataSet = () => current().clear()

/**
 * Something that each data set has once, made when it is asked for first. It takes the place of a variable of a
 * module, for what can't be a record: `const chatters = perDataSet('chatters', () => new Map())`.
 */
export function perDataSet<T>(name: string, make: () => T) {
  return () => {
    const dataSet = current()
    if (!dataSet.has(name)) dataSet.set(name, make())
    return dataSet.get(name) as T
  }
}
