import { delay } from 'es-toolkit'
import { t } from '@/locale'
import { loading } from '@/runtime/feedback'
import { perPage } from '@/runtime/perPage'
import { useStackPage } from '@/runtime/stack'
import { hasTyped } from '@/runtime/typing'
import { guard } from './leaving'

/** What each page's forms are looking up. */
export const searchesOf = perPage(() => new Set<Promise<unknown>>())

/**
 * For values that a form looks up without a tap, such as the phone's position. `submit` waits for them before its checks.
 */
export function useSearches() {
  const page = useStackPage()
  const searches = searchesOf(page)
  return {
    searching<T>(task: Promise<T>) {
      searches.add(task)
      return task.finally(() => searches.delete(task))
    },
    /** Covers the page until the look-ups end. After eight seconds the user can enter the value himself. */
    async waitForSearches() {
      if (!searches.size) return
      // `useUnsaved` asks nothing once sending has begun. Here nothing is stored yet, so leaving still needs a question.
      const release = guard(page, () => (hasTyped(page) ? t('record.unsaved') : undefined))
      await loading(
        t('record.locating'),
        () => Promise.race([Promise.allSettled(searches), delay(8000)]),
        page,
      )
      release()
    },
  }
}
