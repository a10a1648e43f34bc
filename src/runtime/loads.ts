import { computed, inject, onScopeDispose } from 'vue'
import { pageKey } from './stack'

/** Something that a page loads, such as the choices of a field. */
export interface Load {
  status: 'loading' | 'ready' | 'failed' | 'missing'
  /** Loads again, but only after a failure. */
  retry(): unknown
}

/** Lets the sheets of the page know of a load. */
export function announceLoad(load: Load) {
  const loads = inject(pageKey, undefined)?.loads
  loads?.add(load)
  onScopeDispose(() => loads?.delete(load), true)
}

/** For what offers choices: why there may be none yet, and another try for all that the page failed to load. */
export function useLoads() {
  const loads = inject(pageKey, undefined)?.loads ?? new Set<Load>()
  const has = (status: Load['status']) => [...loads].some(load => load.status === status)
  return {
    status: computed(() => (has('loading') ? 'loading' : has('failed') ? 'failed' : 'ready')),
    retry: () => loads.forEach(load => void load.retry()),
  }
}
