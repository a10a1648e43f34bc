import { perPage } from './perPage'
import type { StackPage } from './stack'

/** For each page, functions that return a question if leaving would lose something. */
export const lossesOf = perPage(() => new Set<() => unknown>())

export const wouldLose = (page: StackPage) => [...lossesOf(page)].some(loss => loss())
