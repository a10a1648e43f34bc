import { saveToAlbum } from '@/device/album'
import { downloadFile, nameIn, openFile } from '@/device/localFiles'
import { reasonOf } from '@/device/permissions'
import { t } from '@/locale'
import { isInSight, loading, previewImages, toast } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'

function savePicture(address: string) {
  toast(t('photos.loading')) // doesn't cover the picture: it may take minutes
  return saveToAlbum(address).then(
    () => toast(t('photos.saved')),
    error => toast(reasonOf(error, t('photos.notSaved'))),
  )
}

/** Shows pictures over the whole screen, each with "保存图片". */
export const previewPictures = (addresses: string[], start = 0) =>
  previewImages(addresses, start, savePicture)

/**
 * Fetches a file and shows it in the phone's document viewer, unless the user has gone on to another page by then. A
 * failure shows its message.
 */
export async function openDocument(address: string, fileName?: string) {
  const page = topPage.value
  // The viewer knows a file by its ending.
  const name = fileName?.includes('.') ? fileName : undefined
  const file = await loading(t('photos.loading'), () => downloadFile(address, { name })).catch(
    (error: Error) => isInSight({ page }) && toast(error.message),
  )
  if (file && isInSight({ page })) await openFile(file).catch(() => toast(t('photos.notOpened')))
}

/** Shows a stored file of any kind. */
export function previewFile(address: string, fileName?: string) {
  const isPicture = /\.(png|jpe?g|gif|webp|svg)$/i.test(nameIn(address)) || address.includes('img.')
  return isPicture ? previewPictures([address]) : openDocument(address, fileName)
}
