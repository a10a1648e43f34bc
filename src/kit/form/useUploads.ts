import { onScopeDispose, shallowReactive } from 'vue'
import { t } from '@/locale'
import { onAppShow, onReturn } from '@/runtime/lifecycle'
import { perPage } from '@/runtime/perPage'
import { useStackPage } from '@/runtime/stack'
import { guard } from './leaving'

/** The uploads of each page, for which its `submit` waits. */
export const uploadsOf = perPage(() => shallowReactive(new Set<Promise<unknown>>()))
/** Functions that send lost uploads again. */
const lostUploadsOf = perPage(() => new Set<() => void>())

/**
 * For controls that upload: during `uploading(sendAll(files))`, the page's `submit` waits, and going back asks first. The
 * task ends once the files are in the form. If it fails or returns false, it has told the user, and nothing is submitted.
 */
export function useUploads() {
  const page = useStackPage()
  const uploads = uploadsOf(page)
  const lostUploads = lostUploadsOf(page)
  return {
    /** Uploads without an answer are sent again when the connection or the user is back, and before a submission. */
    resendWith(sendAgain: () => void) {
      lostUploads.add(sendAgain)
      onAppShow(sendAgain)
      onReturn(sendAgain) // after signing in, for instance
      onScopeDispose(() => lostUploads.delete(sendAgain))
    },
    uploading<T>(task: Promise<T>) {
      const release = guard(page, () => t('record.uploading'))
      uploads.add(task)
      return task.finally(() => {
        uploads.delete(task)
        release()
      })
    },
    /**
     * Sends lost uploads again, and waits for all uploads of the page. Returns whether all have succeeded. Since this can
     * take minutes, `mayWait` is asked first.
     */
    async waitForUploads(mayWait: () => Promise<boolean>) {
      lostUploads.forEach(sendAgain => sendAgain())
      if (uploads.size && !(await mayWait())) return false
      while (uploads.size) {
        const ends = await Promise.allSettled(uploads)
        if (ends.some(end => end.status === 'rejected' || end.value === false)) return false
      }
      return true
    },
  }
}
