import { t } from '@/locale'
import { modal } from '@/runtime/feedback'
import { pressBack, useStackPage, type StackPage } from '@/runtime/stack'

const guarded = new WeakSet<StackPage>()

/** Going back would drop what is still on its way, so the page asks first. */
function guard(page: StackPage) {
  if (guarded.has(page)) return
  guarded.add(page)
  let isSure = false
  async function ask() {
    isSure = await modal({ content: t('record.uploading') }, page)
    if (isSure) pressBack()
    isSure = false
  }
  page.backHandlers.add(() => {
    if (isSure || !page.uploads.size) return false
    void ask()
    return true
  })
}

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
      guard(page)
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
