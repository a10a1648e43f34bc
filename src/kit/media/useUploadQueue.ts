import { onMounted, onScopeDispose, shallowReactive, watch, type ShallowRef } from 'vue'
import { isRefusal, type ServerError } from '@/api/operation'
import type { PhotoStore, UploadForm, VisitPhoto } from '@/api/uploads'
import { keptFiles } from '@/device/keptFiles'
import { guard } from '@/kit/form/leaving'
import { useUploads } from '@/kit/form/useUploads'
import { t } from '@/locale'
import { toast } from '@/runtime/feedback'
import { onHide } from '@/runtime/lifecycle'
import { useStackPage } from '@/runtime/stack'
import { noteTyped } from '@/runtime/typing'
import { keepCopy } from './ownCopies'
import { useGridPlace } from './useGridPlace'

/** What a failed file does to the others of the same choice: nothing, or it drops those after it, or all. */
export type Loss = 'skip' | 'dropRest' | 'dropAll'

/** A file that isn't stored yet. */
export interface Upload {
  file: File
  /** The file's id in `keptFiles`, which keeps it over a restart. */
  id: string
  /** Further fields of the request. A watermark may wait for the server's time. */
  fields: Promise<Omit<UploadForm, 'file'>>
  preview: string
  /** The share that has been sent, from 0 to 1. */
  share: number
  /** "lost" means without an answer: the file is sent again automatically. */
  failed?: 'lost' | 'refused'
  /** Ends the transfer. */
  giveUp?: () => void
}

/** What `keptFiles` stores beside a file. */
interface Kept {
  fields?: Awaited<Upload['fields']>
}

/**
 * Uploads files one after another, in their order. The page's `submit` waits for them. If the phone ends the app, they
 * continue when the same form opens again.
 */
export function useUploadQueue({
  store,
  stored,
  failure,
  grid,
  canAdd,
  fieldsOf,
}: {
  store: PhotoStore
  stored: (photo: VisitPhoto) => void
  /** The message for the user. */
  failure: (error: unknown) => string
  /** The element that shows the files. */
  grid: Readonly<ShallowRef<HTMLElement | null>>
  canAdd: () => boolean
  /** The fields of a file that was restored without any. */
  fieldsOf: () => Upload['fields']
}) {
  const page = useStackPage()
  const { uploading, resendWith } = useUploads()
  const { form, place } = useGridPlace(grid)
  const uploads = shallowReactive<Upload[]>([])
  const isListed = (upload: Upload) => uploads.includes(upload)

  function drop(upload: Upload) {
    upload.giveUp?.()
    if (isListed(upload)) uploads.splice(uploads.indexOf(upload), 1)
    URL.revokeObjectURL(upload.preview)
    keptFiles.forget(upload.id)
  }

  async function sendToStore(upload: Upload) {
    const fields = await upload.fields
    const photo = await store(
      { ...fields, file: upload.file },
      { key: upload.id, onProgress: share => (upload.share = share) },
    )
    if (!photo.url) throw { refused: true, message: '文件地址解析失败' } satisfies ServerError
    return photo
  }

  /** Resolves without a photo when the user deletes the file, so that nothing waits for it. */
  const transfer = (upload: Upload) =>
    new Promise<VisitPhoto | undefined>((resolve, reject) => {
      upload.giveUp = () => resolve(undefined)
      sendToStore(upload).then(resolve, reject)
    })

  /** Hands a stored file to the record, and takes it out of the queue. */
  function showStored(upload: Upload, photo?: VisitPhoto) {
    if (photo && isListed(upload)) {
      const { file } = upload
      if (file.type.startsWith('image/')) keepCopy(file, photo.url, photo.downUrl) // other pages may show this picture
      stored(photo)
      noteTyped(page)
    }
    drop(upload)
  }

  /** Notes in which form and grid the files are, so that they are found there after a restart. */
  function describePlace() {
    const now = place()
    if (now) uploads.forEach(({ id }) => keptFiles.describe(id, { place: now }))
  }
  onHide(describePlace)

  /** A user who has to sign in again sees a message about that. */
  const toastFailure = (error: unknown, text = failure(error)) =>
    (error as ServerError)?.hasSignedOut || toast(text)

  const markFailed = (upload: Upload, error: unknown) =>
    (upload.failed = isRefusal(error) ? 'refused' : 'lost')

  /** Drops the files of a choice after a refusal. After a lost answer, all can be sent again. */
  const markAllFailed = (choice: Upload[], error: unknown) =>
    choice.filter(isListed).forEach(upload => (isRefusal(error) ? drop(upload) : markFailed(upload, error)))

  async function sendEach(choice: Upload[]) {
    const errors: unknown[] = []
    let kept = 0
    for (const upload of choice) {
      if (!isListed(upload)) continue
      try {
        const photo = await transfer(upload)
        if (isListed(upload)) kept++
        showStored(upload, photo)
      } catch (error) {
        markFailed(upload, error)
        if (isListed(upload)) errors.push(error)
      }
    }
    const failed = errors.length
    if (failed)
      toastFailure(errors.at(-1), kept ? t('photos.partlyFailed', { kept, failed }) : failure(errors[0]))
    return !failed
  }

  /** The files get into the record only if all are stored. `dropped` are those that a refusal drops. */
  async function sendTogether(choice: Upload[], dropped = choice) {
    const photos = new Map<Upload, VisitPhoto | undefined>()
    try {
      for (const upload of choice) if (isListed(upload)) photos.set(upload, await transfer(upload))
      photos.forEach((photo, upload) => showStored(upload, photo))
      return true
    } catch (error) {
      markAllFailed(dropped, error)
      toastFailure(error)
      return false
    }
  }

  /** Stored files stay in the record when a later one fails. */
  async function sendUpToFailed(choice: Upload[]) {
    for (const upload of choice) if (!(await sendTogether([upload], choice))) return false
    return true
  }

  const senders = { skip: sendEach, dropRest: sendUpToFailed, dropAll: sendTogether }

  let queue = Promise.resolve(true)
  const enqueue = (task: () => Promise<boolean>) => void uploading((queue = queue.then(task)))

  function add(file: File, fields: Upload['fields'], id = keptFiles.keep(file)) {
    const preview = URL.createObjectURL(file)
    const upload: Upload = shallowReactive({ file, id, fields, preview, share: 0 })
    fields.then(
      known => keptFiles.describe(id, { fields: known }),
      () => {}, // the upload shows the failure
    )
    uploads.push(upload)
    return upload
  }

  function send(files: File[], fields: Upload['fields'], ifFailed: Loss) {
    const choice = files.map(file => add(file, fields))
    describePlace()
    enqueue(() => senders[ifFailed](choice))
  }

  function sendAgain(choice: Upload[]) {
    if (!choice.length) return
    for (const upload of choice) Object.assign(upload, { share: 0, failed: undefined })
    enqueue(() => sendEach(choice))
  }
  const lostUploads = () => uploads.filter(({ failed }) => failed === 'lost')
  resendWith(() => sendAgain(lostUploads()))
  onScopeDispose(guard(page, () => (lostUploads().length ? t('record.unsaved') : undefined)))

  let pageHasClosed = false
  async function resume(left: ReturnType<typeof keptFiles.take<Kept>>) {
    const unsent: Upload[] = []
    for (const one of left) {
      const file = pageHasClosed ? undefined : await keptFiles.read(one)
      if (pageHasClosed || !file) keptFiles.forget(one.id)
      else unsent.push(add(file, one.fields ? Promise.resolve(one.fields) : fieldsOf(), one.id))
    }
    return sendEach(unsent)
  }
  /** Continues the uploads that the form had before a restart. Those of a closed form end. */
  function resumeForForm() {
    if (!form.value) return [...uploads].forEach(drop) // else they would get into the next form
    const here = canAdd() && place()
    const left = here ? keptFiles.take<Kept>(here) : []
    if (left.length) enqueue(() => resume(left))
  }
  onMounted(() => watch([form, canAdd], resumeForForm, { immediate: true, flush: 'post' }))
  onScopeDispose(() => {
    pageHasClosed = true // the user has left it, so its files aren't needed after a restart
    uploads.forEach(({ id }) => keptFiles.forget(id))
  })

  return { uploads, send, retry: (upload: Upload) => sendAgain([upload]), drop }
}
