import { photoStores } from '@/api/uploads'
import type { PictureSource } from '@/device/camera'

/** The settings of a `PhotoGrid` for the pictures of the papers of a sale or a payment. */
export const paperPictures = {
  store: photoStores.cms,
  sources: ['camera', 'album'] as PictureSource[],
  several: true,
  ifFailed: 'dropAll' as const,
  ifRefused: 'skip' as const,
  texts: { failed: '上传失败，请稍后再试' },
}
