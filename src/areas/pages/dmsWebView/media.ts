/*
 * Lets the page pick pictures and fetch them one by one as data addresses. A pick stores its files
 * under the id of its call and returns only their number; the page then reads them by that id and
 * an index. Batches are dropped on release, by age or when there are too many. HEIC pictures are
 * turned into JPEG when they are read.
 */
import { encodeBase64 } from '@/device/base64'
import { choosePictures, type PictureSource } from '@/device/camera'
import { CallRefused, type Handlers } from '@/features/recorder/bridge'
import { failureOf, wordsOf } from '@/features/recorder/errors'
import { loading } from '@/runtime/feedback'
import { log, warn } from '@/utils/logger'

/**
 * Batches live for at most five minutes, and a fourth pushes out the oldest. Both limits are
 * applied when a batch is picked or read.
 */
const STASH_MAX_BATCHES = 3
const STASH_TTL = 300_000
const patience = 1200
const heicEnding = /\.hei[cf]$/i

export const dataUrl = async (content: Blob, mime: string) =>
  `data:${mime};base64,${await encodeBase64(content)}`

/** Whether a picture is in HEIC, by its name, its type or its first bytes. */
const isHeic = async (file: File) =>
  heicEnding.test(file.name) ||
  /^image\/hei[cf]/i.test(file.type) ||
  (await file.slice(4, 8).text()) === 'ftyp'

/**
 * Relies on the web view to decode the picture; if it can't, the page gets a refusal with a
 * reason.
 */
async function toJpeg(file: File) {
  try {
    const picture = await createImageBitmap(file)
    const canvas = new OffscreenCanvas(picture.width, picture.height)
    canvas.getContext('2d')!.drawImage(picture, 0, 0)
    return await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.8 })
  } catch (error) {
    warn(`[readPicked] 转 JPEG 失败 ${file.name}: ${wordsOf(error)}`)
    throw new CallRefused('该图为 HEIC/HEIF 且本机无法解码，请更换图片重试')
  }
}

async function read(file: File, index: number) {
  const content = (await isHeic(file)) ? await toJpeg(file) : file
  const mime = content.type || 'image/jpeg'
  // The ending changes along with the content, so "a.heic" is handed over as "a.jpg".
  const name = (file.name || `image-${index}.jpg`).replace(heicEnding, '.jpg')
  return { name, mime, url: await dataUrl(content, mime) }
}

/** Pictures for the page, which picks a batch of them, reads one after the other, and releases the batch. */
export function mediaCalls(): Handlers<'media'> {
  const pickStash = new Map<string | undefined, { files: File[]; ts: number }>()

  function cleanStash() {
    // A Map runs from oldest to newest and its size shrinks with each deletion, so only the
    // surplus goes: of four fresh batches just the first.
    for (const [id, { ts }] of pickStash)
      if (pickStash.size > STASH_MAX_BATCHES || Date.now() - ts > STASH_TTL) pickStash.delete(id)
  }

  const pick =
    (...sources: PictureSource[]): Handlers['media.pick'] =>
    async ({ count }, id) => {
      const chosen = await choosePictures({ sources, limit: count || 1 }).catch(error => {
        throw new CallRefused(failureOf(error).message || '选择失败，请重试')
      })
      if (!chosen.files.length) throw new CallRefused()
      // Empty files are left out before counting, so the total and the later indexes refer to the
      // same list.
      const files = chosen.files.filter(file => file.size)
      if (!files.length) throw new CallRefused('未获取到图片，请重试')
      // Deleting first makes a reused id the newest entry, as the order in cleanStash requires.
      pickStash.delete(id)
      if (id) pickStash.set(id, { files, ts: Date.now() })
      cleanStash()
      return { total: files.length }
    }

  return {
    'media.pick': pick('album'),
    'media.camera': pick('camera'),
    'media.pickOrCamera': pick('album', 'camera'),
    async 'media.readPicked'({ pickId, index = -1 }) {
      cleanStash()
      const batch = pickStash.get(pickId)
      if (!batch) throw new CallRefused('pickId 不存在或已过期，请重新选择')
      // A missing index is -1, which finds no file and is refused below.
      const file = batch.files[Number(index)]
      if (!file) throw new CallRefused('index 越界或已释放')
      // Started before the timer, so the loading notice follows this same reading instead of
      // starting another.
      const reading = read(file, index)
      const [title, wait] = heicEnding.test(file.name) ? ['处理中…', 0] : ['图片处理中，请稍候…', patience]
      // HEIC names show the notice without delay, others only after 1.2 seconds. allSettled keeps
      // a failed reading from failing the notice too, as the error is handled below.
      const busy = setTimeout(() => loading(title, () => Promise.allSettled([reading])), wait)
      try {
        return await reading
      } catch (error) {
        throw error instanceof CallRefused ? error : new CallRefused('图片读取失败，请重试')
      } finally {
        // A reading that ends before the wait is over shows no notice.
        clearTimeout(busy)
      }
    },
    'media.release'({ pickId }) {
      if (pickStash.delete(pickId)) log(`[media.release] 已释放 pickId=${pickId}`)
      else cleanStash()
    },
  }
}
