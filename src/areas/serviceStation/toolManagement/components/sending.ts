import { messageOf, refusalOf } from '@/api/operation'
import { photoStores } from '@/api/uploads'
import type { PictureSource } from '@/device/camera'

/** How long a form shows its success before it goes. */
export const leaveAfter = 1500

/** For `failed`, where a refusal without words and a failed request are told apart. */
export const failing = (refused: string, failed: string) => (error: unknown) =>
  messageOf(error, refusalOf(error) ? refused : failed)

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
