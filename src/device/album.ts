import { Media } from '@capacitor-community/media'
import { say } from '@/runtime/say'
import { addressOf, deleteFile, downloadFile, nameIn } from './localFiles'
import { announceUse, hasPermission, PermissionRefused } from './permissions'
import { onPhone, platform } from './platform'

const albumName = 'Korvel'

/** On Android, pictures need an album that exists. */
async function ownAlbum() {
  const { path } = await Media.getAlbumsPath()
  await Media.createAlbum({ name: albumName }).catch(() => {}) // exists already
  return `${path}/${albumName}`
}

/** An album recognises a file by its ending. */
function nameFor(address: string, video: boolean) {
  const fallback = video ? 'video.mp4' : address.startsWith('data:image/png') ? 'picture.png' : 'picture.jpg'
  return /\.\w+$/.test(nameIn(address)) ? nameIn(address) : fallback
}

async function saveOnPhone(address: string, video: boolean) {
  // The file is downloaded first: if the plugin did so itself, Android would answer no other call meanwhile, and iOS might
  // end the app.
  const isFar = /^https?:/.test(address)
  const file = isFar ? await downloadFile(address, { name: nameFor(address, video) }) : undefined
  try {
    const albumIdentifier = platform() === 'android' ? await ownAlbum() : undefined
    const item = { path: file ? await addressOf(file) : address, albumIdentifier }
    await (video ? Media.saveVideo(item) : Media.savePhoto(item))
  } finally {
    if (file) await deleteFile(file)
  }
}

/** Hands the file to the browser's downloads, and then deletes the app's own copy. */
async function saveInBrowser(address: string, video: boolean) {
  if (!(await hasPermission('WRITE_EXTERNAL_STORAGE'))) throw { code: 'accessDenied' }
  await deleteFile(await downloadFile(address, { name: nameFor(address, video), folder: 'downloads' }))
}

/**
 * Saves a picture or a video to the phone's album. A browser downloads it. The address can be on the network, a data URL, or
 * that of a local file. Rejects with `PermissionRefused` where the user allows no access.
 */
export async function saveToAlbum(address: string, { video = false } = {}) {
  await announceUse('CAMERA') // its explanation is about the album, too
  try {
    await (onPhone ? saveOnPhone : saveInBrowser)(address, video)
  } catch (cause) {
    if ((cause as { code?: string }).code !== 'accessDenied') throw cause
    throw new PermissionRefused(
      say(
        '未获得相册权限，请到系统设置中开启后重试',
        'The app may not use the album. Please allow it in the settings.',
      ),
      { cause },
    )
  }
}
