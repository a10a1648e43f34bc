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

/** What one file takes along: nothing, those chosen after it, or the whole choice. */
export type Loss = 'skip' | 'dropRest' | 'dropAll'

/** A file that is not in the record yet. */
export interface Upload {
  file: File
  /** Its name among the kept files. */
  id: string
  /** What goes with it. A watermark may have to wait for the server's time. */
  fields: Promise<Omit<UploadForm, 'file'>>
  preview: string
  /** How much is sent, from 0 to 1. */
  share: number
  /** "lost": no answer came. A refused file would only be refused again. */
  failed?: 'lost' | 'refused'
  /** Ends its transfer. */
  giveUp?: () => void
}

/** What comes back with a file after a restart. */
interface Left {
  fields?: Awaited<Upload['fields']>
}

/**
 * Files on their way to a store. They go one after another, and so keep their order; the page's `submit` waits for them.
 * If the phone ends the app, they go on when their form is open again.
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
  /** What the user is told. */
  failure: (error: unknown) => string
  /** The element that shows the files. */
  grid: Readonly<ShallowRef<HTMLElement | null>>
  canAdd: () => boolean
  /** For a file that a restart has brought back without its fields. */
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

  /** Ends without a photo as soon as the user deletes the file: it then holds nothing up, and can't fail any more. */
  const transfer = (upload: Upload) =>
    new Promise<VisitPhoto | undefined>((resolve, reject) => {
      upload.giveUp = () => resolve(undefined)
      toStore(upload).then(resolve, reject)
    })

  function keep(upload: Upload, photo?: VisitPhoto) {
    if (photo && isWanted(upload)) {
      const { file } = upload
      if (file.type.startsWith('image/')) keepCopy(file, photo.url, photo.downUrl) // other pages show one of them
      stored(photo)
      noteTyped(page)
    }
    drop(upload)
  }

  function notePlace() {
    const now = place()
    if (now) uploads.forEach(({ id }) => keptFiles.note(id, { place: now }))
  }
  onHide(notePlace)

  /** Whoever has to sign in again is reading why. */
  const tell = (error: unknown, text = failure(error)) => (error as ServerError)?.hasSignedOut || toast(text)

  const fail = (upload: Upload, error: unknown) => (upload.failed = isRefusal(error) ? 'refused' : 'lost')

  /** A refused file takes the others along. Where only the line was gone, all stay for another try. */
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

  const ways = { skip: sendEach, dropRest: sendUpToFailed, dropAll: sendTogether }

  let queue = Promise.resolve(true)
  const enqueue = (task: () => Promise<boolean>) => void uploading((queue = queue.then(task)))

  function add(file: File, fields: Upload['fields'], id = keptFiles.keep(file)) {
    const preview = URL.createObjectURL(file)
    const upload: Upload = shallowReactive({ file, id, fields, preview, share: 0 })
    fields.then(
      known => keptFiles.note(id, { fields: known }),
      () => {}, // which the upload tells
    )
    uploads.push(upload)
    return upload
  }

  function send(files: File[], fields: Upload['fields'], ifFailed: Loss) {
    const choice = files.map(file => add(file, fields))
    notePlace()
    enqueue(() => ways[ifFailed](choice))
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
  async function goOn(left: ReturnType<typeof keptFiles.take<Left>>) {
    const unsent: Upload[] = []
    for (const one of left) {
      const file = isLeft ? undefined : await keptFiles.read(one)
      if (isLeft || !file) keptFiles.forget(one.id)
      else unsent.push(add(file, one.fields ? Promise.resolve(one.fields) : fieldsOf(), one.id))
    }
    return sendEach(unsent)
  }
  function followForm() {
    if (!form.value) return [...uploads].forEach(drop) // or they would get into the next form
    const here = canAdd() && place()
    const left = here ? keptFiles.take<Left>(here) : []
    if (left.length) enqueue(() => goOn(left))
  }
  onMounted(() => watch([form, canAdd], followForm, { immediate: true, flush: 'post' }))
  onScopeDispose(() => {
    isLeft = true // by the user: the phone would have ended all
    uploads.forEach(({ id }) => keptFiles.forget(id))
  })

  return { uploads, send, retry: (upload: Upload) => sendAgain([upload]), drop }
}
