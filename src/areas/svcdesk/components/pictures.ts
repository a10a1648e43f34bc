import { photoStores, type VisitPhoto } from '@/api/uploads'
import type { PictureSource } from '@/device/camera'

/** The settings of a `PhotoGrid` for what is attached to a work order. */
export const orderPictures = {
  store: photoStores.generic,
  sources: ['camera', 'album'] as PictureSource[],
  several: true,
  ifFailed: 'dropAll' as const,
  ifRefused: 'skip' as const,
  texts: { failed: '上传失败，请稍后再试' },
}

export const attachmentsOf = (photos: VisitPhoto[]) => ({ imageUrlList: photos.map(({ url }) => url) })
