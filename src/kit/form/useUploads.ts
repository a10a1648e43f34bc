import { useStackPage } from '@/runtime/stack'

/**
 * For controls that upload: `await uploading(sendAll(files))` makes the page's `submit` wait. The task ends once
 * the files are in the form. If it rejects or answers false, it has told the user so, and nothing is sent.
 */
export function useUploads() {
  const { uploads } = useStackPage()
  return {
    uploading<T>(task: Promise<T>) {
      uploads.add(task)
      return task.finally(() => uploads.delete(task))
    },
    /** Waits for all of the page's, and answers whether they went well. */
    async uploaded() {
      while (uploads.size) {
        const ends = await Promise.allSettled(uploads)
        if (ends.some(end => end.status === 'rejected' || end.value === false)) return false
      }
      return true
    },
  }
}
