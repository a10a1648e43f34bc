import { saveToAlbum } from '@/device/album'
import { downloadFile, nameIn, openFile } from '@/device/localFiles'
import { reasonOf } from '@/device/permissions'
import { t } from '@/locale'
import { isInSight, loading, previewImages, toast } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'

function savePicture(address: string) {
  toast(t('photos.loading')) // a toast, since an indicator would cover the picture for minutes
  return saveToAlbum(address).then(
    () => toast(t('photos.saved')),
    error => toast(reasonOf(error, t('photos.notSaved'))),
  )
}

/** Shows pictures in full screen, with a button to save them. */
export const previewPictures = (addresses: string[], start = 0) =>
  previewImages(addresses, start, savePicture)

/** Downloads a file and opens it in the phone's document viewer, unless the user has left the page. */
export async function openDocument(address: string, fileName?: string) {
  const page = topPage.value
  // The viewer recognises a file by its ending.
  const name = fileName?.includes('.') ? fileName : undefined
  const file = await loading(t('photos.loading'), () => downloadFile(address, { name })).catch(
    (error: Error) => isInSight({ page }) && toast(error.message),
  )
  if (file && isInSight({ page })) await openFile(file).catch(() => toast(t('photos.notOpened')))
}

/** Opens a stored file of any kind. */
export function previewFile(address: string, fileName?: string) {
  const isPicture = /\.(png|jpe?g|gif|webp|svg)$/i.test(nameIn(address)) || address.includes('img.')
  return isPicture ? previewPictures([address]) : openDocument(address, fileName)
}
