import { Media } from '@capacitor-community/media'
import { aboutToUse } from './permissions'
import { onPhone, platform } from './platform'

const name = 'Korvel'

/** Android keeps pictures only in an album that is there. */
async function ownAlbum() {
  const { path } = await Media.getAlbumsPath()
  await Media.createAlbum({ name }).catch(() => {}) // has been there since the last time
  return `${path}/${name}`
}

async function download(address: string) {
  const picture = URL.createObjectURL(await (await fetch(address)).blob())
  const name = address.startsWith('data:') ? 'picture.jpg' : address.split('/').pop()
  Object.assign(document.createElement('a'), { href: picture, download: name }).click()
  URL.revokeObjectURL(picture)
}

/** Saves a picture, from the network or as a data URL, to the phone's album; a browser downloads it. */
export async function saveToAlbum(address: string) {
  await aboutToUse('CAMERA')
  if (!onPhone) return download(address)
  await Media.savePhoto({
    path: address,
    albumIdentifier: platform() === 'android' ? await ownAlbum() : undefined,
  })
}
