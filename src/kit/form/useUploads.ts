import { onScopeDispose, shallowReactive } from 'vue'
import { t } from '@/locale'
import { onAppShow, onReturn } from '@/runtime/lifecycle'
import { perPage } from '@/runtime/perPage'
import { useStackPage } from '@/runtime/stack'
import { guard } from './leaving'

/** What is on its way to a store. The page's submissions wait for it. */
export const uploadsOf = perPage(() => shallowReactive(new Set<Promise<unknown>>()))
/** Each sends the files again that got lost on their way. */
const lostUploadsOf = perPage(() => new Set<() => void>())

/**
 * For controls that upload: `await uploading(sendAll(files))` makes the page's `submit` wait, and its back button ask.
 * The task ends once the files are in the form. If it rejects or answers false, it has told the user so, and nothing
 * is sent.
 */
export function useUploads() {
  const page = useStackPage()
  const uploads = uploadsOf(page)
  const lostUploads = lostUploadsOf(page)
  return {
    /** For files whose upload got no answer: they go again when the line or the user is back, and ahead of a submission. */
    sendsAgain(sendAgain: () => void) {
      lostUploads.add(sendAgain)
      onAppShow(sendAgain)
      onReturn(sendAgain) // maybe from signing in, without which none arrives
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
     * Sends what got lost again, waits for all of the page's, and answers whether they went well. On a slow line that takes
     * minutes, so `mayWait` is asked before.
     */
    async uploaded(mayWait: () => Promise<boolean>) {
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
