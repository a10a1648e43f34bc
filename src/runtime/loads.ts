import { delay } from 'es-toolkit'
import { computed, onScopeDispose, shallowReactive } from 'vue'
import { perPage } from './perPage'
import { useStackPage, type StackPage } from './stack'

/** Something that a page loads, such as the choices of a field. */
export interface Load {
  status: 'loading' | 'ready' | 'failed' | 'missing'
  /** Loads again, but only after a failure. Those that rows can wait for answer with what is on its way. */
  retry(): unknown
  /** The page's rows are read with it, and wait for it. */
  isDictionary?: true
  /** The server hides it by now from whoever still reads it. */
  isHidden?: boolean
}

export const loadsOf = perPage(() => shallowReactive(new Set<Load>()))

/** The page's record has gone to somebody else, and its view says so. */
export const isHidden = (page: StackPage) => [...loadsOf(page)].some(load => load.isHidden)

/** Lets the sheets of the page know of a load. */
export function announceLoad(load: Load) {
  const loads = loadsOf(useStackPage())
  loads.add(load)
  onScopeDispose(() => loads.delete(load))
}

/** For what offers choices: why there may be none yet, and another try for all that the page failed to load. */
export function useLoads() {
  const loads = loadsOf(useStackPage())
  const has = (status: Load['status']) => [...loads].some(load => load.status === status)
  return {
    status: computed(() => (has('loading') ? 'loading' : has('failed') ? 'failed' : 'ready')),
    retry: () => loads.forEach(load => void load.retry()),
  }
}

/** The page's dictionaries, for its rows. */
export function useDictionaryLoads() {
  const loads = loadsOf(useStackPage())
  return () => [...loads].filter(load => load.isDictionary)
}

/**
 * Holds an answer back until these have loaded too, since later they would move it under the user's finger. One that
 * is lost keeps it away for two seconds only.
 *
 *     const types = useRecord(getTypes)
 *     const questions = useRecord(() => together(getQuestions(), types))
 */
export async function together<Answer>(asked: Promise<Answer>, ...loads: Load[]) {
  const answer = await asked
  const missing = loads.filter(load => load.status === 'loading')
  if (missing.length) await Promise.race([Promise.all(missing.map(load => load.retry())), delay(2000)])
  return answer
}
