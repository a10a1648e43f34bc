import { onScopeDispose, shallowReactive } from 'vue'
import { isRefusal, type ServerError } from '@/api/operation'
import type { PhotoStore, UploadForm, VisitPhoto } from '@/api/uploads'
import { holdPhoto, releasePhoto } from '@/device/camera'
import '@/device/upload' // with the form, since the server may have replaced the app by the first photo
import { useUploads } from '@/kit/form/useUploads'
import { t } from '@/locale'
import { toast } from '@/runtime/feedback'

/** What one file takes along: nothing, those chosen after it, or the whole choice. */
export type Loss = 'skip' | 'dropRest' | 'dropAll'

/** A file that is not in the record yet. */
export interface Upload {
  file: File
  /** What goes with it. A watermark may have to wait for the server's time. */
  fields: Promise<Omit<UploadForm, 'file'>>
  preview: string
  /** How much is sent, from 0 to 1. */
  share: number
  hasFailed: boolean
  /** No answer came. A refused file would only be refused again. */
  isLost?: boolean
  /** What it has become in the record. */
  photo?: VisitPhoto
}

/** Files on their way to a store. They go one after another, and so keep their order; the page's `submit` waits for them. */
export function useUploadQueue({
  store,
  stored,
  failure,
}: {
  store: PhotoStore
  stored: (photo: VisitPhoto, file: File) => void
  /** What the user is told. */
  failure: (error: unknown) => string
}) {
  const { uploading, sendsAgain } = useUploads()
  const uploads = shallowReactive<Upload[]>([])
  const isWanted = (upload: Upload) => uploads.includes(upload)
  const giveUp = new WeakMap<Upload, () => void>()

  function drop(upload: Upload) {
    giveUp.get(upload)?.()
    if (isWanted(upload)) uploads.splice(uploads.indexOf(upload), 1)
    URL.revokeObjectURL(upload.preview)
    releasePhoto(upload.file)
  }

  async function toStore(upload: Upload) {
    const form = { ...(await upload.fields), file: upload.file }
    const photo = await store(form, { onProgress: share => (upload.share = share) })
    if (!photo.url) throw { refused: true, message: '文件地址解析失败' } satisfies ServerError
    return photo
  }

  /** Ends without a photo as soon as the user deletes the file: it then holds nothing up, and can't fail any more. */
  const transfer = (upload: Upload) =>
    new Promise<VisitPhoto | undefined>((resolve, reject) => {
      giveUp.set(upload, () => resolve(undefined))
      toStore(upload).then(resolve, reject)
    })

  function keep(upload: Upload, photo?: VisitPhoto) {
    if (photo && isWanted(upload)) stored((upload.photo = photo), upload.file)
    drop(upload)
  }

  const fail = (upload: Upload, error: unknown) =>
    Object.assign(upload, { hasFailed: true, isLost: !isRefusal(error) })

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
    if (errors.length)
      toast(kept ? t('photos.partlyFailed', { kept, failed: errors.length }) : failure(errors[0]))
    return !errors.length
  }

  async function sendTogether(choice: Upload[], ifFailed = choice) {
    const photos = new Map<Upload, VisitPhoto | undefined>()
    try {
      for (const upload of choice) if (isWanted(upload)) photos.set(upload, await transfer(upload))
      photos.forEach((photo, upload) => keep(upload, photo))
      return true
    } catch (error) {
      failTogether(ifFailed, error)
      toast(failure(error))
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

  function send(files: File[], fields: Upload['fields'], ifFailed: Loss) {
    const choice = files.map(file =>
      shallowReactive({ file, fields, preview: URL.createObjectURL(file), share: 0, hasFailed: false }),
    )
    uploads.push(...choice)
    files.forEach(holdPhoto)
    enqueue(() => ways[ifFailed](choice))
  }

  function sendAgain(choice: Upload[]) {
    if (!choice.length) return
    for (const upload of choice) Object.assign(upload, { share: 0, hasFailed: false, isLost: false })
    enqueue(() => sendEach(choice))
  }
  sendsAgain(() => sendAgain(uploads.filter(({ isLost }) => isLost)))
  onScopeDispose(() => uploads.forEach(({ file }) => releasePhoto(file))) // the user has left them

  return { uploads, send, retry: (upload: Upload) => sendAgain([upload]), drop }
}
