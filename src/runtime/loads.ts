import { delay } from 'es-toolkit'
import { computed, onScopeDispose, shallowReactive } from 'vue'
import { perPage } from './perPage'
import { useStackPage, type StackPage } from './stack'

/** Something that a page loads, such as the choices of a field. */
export interface Load {
  status: 'loading' | 'ready' | 'failed' | 'missing'
  /** Loads again after a failure. Some also return the load that is under way. */
  retry(): unknown
  /** The rows of the page show codes from this dictionary, and wait for it. */
  isDictionary?: true
  /** The server no longer shows this to the user, who still reads it. */
  isHidden?: boolean
}

export const loadsOf = perPage(() => shallowReactive(new Set<Load>()))

/** Whether the page's record is hidden from the user by now. The page says so. */
export const isHidden = (page: StackPage) => [...loadsOf(page)].some(load => load.isHidden)

/** Lets sheets and rows of the page know about a load. */
export function announceLoad(load: Load) {
  const loads = loadsOf(useStackPage())
  loads.add(load)
  onScopeDispose(() => loads.delete(load))
}

/** The state of all the page's loads, for controls that offer loaded choices. `retry` repeats the failed ones. */
export function useLoads() {
  const loads = loadsOf(useStackPage())
  const has = (status: Load['status']) => [...loads].some(load => load.status === status)
  return {
    status: computed(() => (has('loading') ? 'loading' : has('failed') ? 'failed' : 'ready')),
    retry: () => loads.forEach(load => void load.retry()),
  }
}

/** The dictionaries that the page loads. */
export function useDictionaryLoads() {
  const loads = loadsOf(useStackPage())
  return () => [...loads].filter(load => load.isDictionary)
}

/**
 * Returns the answer once the other loads have ended too, for two seconds at most. Otherwise they would move the page under
 * the user's finger.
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
