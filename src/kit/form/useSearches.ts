import { delay } from 'es-toolkit'
import { t } from '@/locale'
import { loading } from '@/runtime/feedback'
import { perPage } from '@/runtime/perPage'
import { useStackPage } from '@/runtime/stack'
import { hasTyped } from '@/runtime/typing'
import { guard } from './leaving'

/** What is being found out for a page's forms. */
export const searchesOf = perPage(() => new Set<Promise<unknown>>())

/** For what a form gets by itself, such as the phone's place. Whatever is checked before it is sent waits for that. */
export function useSearches() {
  const page = useStackPage()
  const searches = searchesOf(page)
  return {
    searching<T>(task: Promise<T>) {
      searches.add(task)
      return task.finally(() => searches.delete(task))
    },
    /** Covers the page while anything is being looked for. After eight seconds its user can enter that himself. */
    async found() {
      if (!searches.size) return
      const release = guard(page, () => (hasTyped(page) ? t('record.unsaved') : undefined)) // nothing is sent yet
      await loading(
        t('record.locating'),
        () => Promise.race([Promise.allSettled(searches), delay(8000)]),
        page,
      )
      release()
    },
  }
}
