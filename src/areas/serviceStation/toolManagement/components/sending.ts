import { isEqual } from 'es-toolkit'
import { messageOf, refusalOf } from '@/api/operation'
import { photoStores } from '@/api/uploads'
import type { PictureSource } from '@/device/camera'

/** How long a form shows its success before it goes. */
export const leaveAfter = 1500

/** For `failed`, where a refusal without words and a failed request are told apart. */
export const failing = (refused: string, failed: string) => (error: unknown) =>
  refusalOf(error) ? messageOf(error, refused) : failed

/**
 * For a form that creates a record and then sends it on. When only the second step fails, the next try finds the
 * record again, unless the form has changed; `discard` then gets the old one's id.
 */
export function createdOnce<Body>(
  create: (body: Body) => Promise<number | undefined>,
  discard?: (id: number) => Promise<unknown>,
) {
  let made: { body: Body; id: number } | undefined

  async function drop() {
    if (made) await discard?.(made.id)
    made = undefined
  }

  async function idOf(body: Body) {
    if (made && isEqual(made.body, body)) return made.id
    await drop()
    const id = await create(body)
    made = id ? { body, id } : undefined
    return id
  }

  return { idOf, drop }
}

/** Ends a `send` as a refusal in these words would. */
export function refuse(message: string): never {
  throw { refused: true, message }
}

/** Gives a second step's refusal its own text, where the server has none. */
export const refusedAs = (text: string, request: Promise<void>) =>
  request.catch(error => (refusalOf(error) ? refuse(messageOf(error, text)) : Promise.reject(error)))

/** The settings of a `PhotoGrid` that takes proof. */
export const proofPhotos = {
  store: photoStores.station,
  limit: 9,
  sources: ['camera', 'album'] as PictureSource[],
  texts: { failed: '文件上传失败' },
}
