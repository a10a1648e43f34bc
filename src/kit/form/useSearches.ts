import { useStackPage } from '@/runtime/stack'

/** For what a form gets by itself, such as the phone's place. Whatever is checked before it is sent waits for that. */
export function useSearches() {
  const { searches } = useStackPage()
  return {
    searching<T>(task: Promise<T>) {
      searches.add(task)
      return task.finally(() => searches.delete(task))
    },
    async found() {
      while (searches.size) await Promise.allSettled(searches)
    },
  }
}
