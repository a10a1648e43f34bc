import { messageOf, refusalOf } from '@/api/operation'
import { photoStores } from '@/api/uploads'
import type { PictureSource } from '@/device/camera'

/** How long a form shows its success before the page closes, in milliseconds. */
export const leaveAfter = 1500

/** For `failed` of a submission: one text for a refusal without words, another for a failed request. */
export const failing = (refused: string, failed: string) => (error: unknown) =>
  messageOf(error, refusalOf(error) ? refused : failed)

/** Ends a `send` like a server's refusal with this message. */
export function refuse(message: string): never {
  throw { refused: true, message }
}

/** Gives a refusal this text, if the server sends none. */
export const refusedAs = (text: string, request: Promise<void>) =>
  request.catch(error => (refusalOf(error) ? refuse(messageOf(error, text)) : Promise.reject(error)))

/** The settings of a `PhotoGrid` that takes proof. */
export const proofPhotos = {
  store: photoStores.station,
  limit: 9,
  sources: ['camera', 'album'] as PictureSource[],
  texts: { failed: '文件上传失败' },
}
