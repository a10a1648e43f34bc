import { perPage } from './perPage'
import type { StackPage } from './stack'

/** What its forms hold. Each answers with a question where going back would drop something. */
export const lossesOf = perPage(() => new Set<() => unknown>())

/** Whether leaving the page would drop something. */
export const wouldLose = (page: StackPage) => [...lossesOf(page)].some(loss => loss())
