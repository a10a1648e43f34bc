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

/** What is kept with a file over a restart. */
interface Left {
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
  const isWanted = (upload: Upload) => uploads.includes(upload)

  function drop(upload: Upload) {
    upload.giveUp?.()
    if (isWanted(upload)) uploads.splice(uploads.indexOf(upload), 1)
    URL.revokeObjectURL(upload.preview)
    keptFiles.forget(upload.id)
  }

  async function toStore(upload: Upload) {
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
      toStore(upload).then(resolve, reject)
    })

  function keep(upload: Upload, photo?: VisitPhoto) {
    if (photo && isWanted(upload)) {
      const { file } = upload
      if (file.type.startsWith('image/')) keepCopy(file, photo.url, photo.downUrl) // other pages may show this picture
      stored(photo)
      noteTyped(page)
    }
    drop(upload)
  }

  function notePlace() {
    const now = place()
    if (now) uploads.forEach(({ id }) => keptFiles.describe(id, { place: now }))
  }
  onHide(notePlace)

  /** A user who has to sign in again sees a message about that. */
  const tell = (error: unknown, text = failure(error)) => (error as ServerError)?.hasSignedOut || toast(text)

  const fail = (upload: Upload, error: unknown) => (upload.failed = isRefusal(error) ? 'refused' : 'lost')

  /** A refused file drops the others. After a lost answer, all can be sent again. */
  const failTogether = (choice: Upload[], error: unknown) =>
    choice.filter(isWanted).forEach(upload => (isRefusal(error) ? drop(upload) : fail(upload, error)))

  async function sendEach(choice: Upload[]) {
    const errors: unknown[] = []
    let kept = 0
    for (const upload of choice) {
      if (!isWanted(upload)) continue
      try {
        const photo = await transfer(upload)
        if (isWanted(upload)) kept++
        keep(upload, photo)
      } catch (error) {
        fail(upload, error)
        if (isWanted(upload)) errors.push(error)
      }
    }
    const failed = errors.length
    if (failed) tell(errors.at(-1), kept ? t('photos.partlyFailed', { kept, failed }) : failure(errors[0]))
    return !failed
  }

  async function sendTogether(choice: Upload[], ifFailed = choice) {
    const photos = new Map<Upload, VisitPhoto | undefined>()
    try {
      for (const upload of choice) if (isWanted(upload)) photos.set(upload, await transfer(upload))
      photos.forEach((photo, upload) => keep(upload, photo))
      return true
    } catch (error) {
      failTogether(ifFailed, error)
      tell(error)
      return false
    }
  }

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
    notePlace()
    enqueue(() => senders[ifFailed](choice))
  }

  function sendAgain(choice: Upload[]) {
    if (!choice.length) return
    for (const upload of choice) Object.assign(upload, { share: 0, failed: undefined })
    enqueue(() => sendEach(choice))
  }
  const lost = () => uploads.filter(({ failed }) => failed === 'lost')
  resendWith(() => sendAgain(lost()))
  onScopeDispose(guard(page, () => (lost().length ? t('record.unsaved') : undefined)))

  let isLeft = false
  async function resume(left: ReturnType<typeof keptFiles.take<Left>>) {
    const unsent: Upload[] = []
    for (const one of left) {
      const file = isLeft ? undefined : await keptFiles.read(one)
      if (isLeft || !file) keptFiles.forget(one.id)
      else unsent.push(add(file, one.fields ? Promise.resolve(one.fields) : fieldsOf(), one.id))
    }
    return sendEach(unsent)
  }
  function followForm() {
    if (!form.value) return [...uploads].forEach(drop) // else they would get into the next form
    const here = canAdd() && place()
    const left = here ? keptFiles.take<Left>(here) : []
    if (left.length) enqueue(() => resume(left))
  }
  onMounted(() => watch([form, canAdd], followForm, { immediate: true, flush: 'post' }))
  onScopeDispose(() => {
    isLeft = true // by the user, since the phone would have ended the whole app
    uploads.forEach(({ id }) => keptFiles.forget(id))
  })

  return { uploads, send, retry: (upload: Upload) => sendAgain([upload]), drop }
}
