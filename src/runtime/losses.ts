import { perPage } from './perPage'
import type { StackPage } from './stack'

/** For each page, functions that return a question if leaving would lose something. */
export const lossesOf = perPage(() => new Set<() => unknown>())

/** Whether leaving the page would lose something. */
export const wouldLose = (page: StackPage) => [...lossesOf(page)].some(loss => loss())
