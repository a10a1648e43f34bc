import { t } from '@/locale'
import { useStackPage } from '@/runtime/stack'
import { guard } from './leaving'

/**
 * For controls that upload: `await uploading(sendAll(files))` makes the page's `submit` wait, and its back button ask.
 * The task ends once the files are in the form. If it rejects or answers false, it has told the user so, and nothing
 * is sent.
 */
export function useUploads() {
  const page = useStackPage()
  const { uploads } = page
  return {
    uploading<T>(task: Promise<T>) {
      const release = guard(page, () => t('record.uploading'))
      uploads.add(task)
      return task.finally(() => {
        uploads.delete(task)
        release()
      })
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
