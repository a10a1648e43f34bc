import { App } from '@capacitor/app'
import { Camera, CameraResultType, CameraSource, type Photo } from '@capacitor/camera'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { pick } from 'es-toolkit'
import { choose } from '@/runtime/feedback'
import { say } from '@/runtime/say'
import { chooseFiles, firstOf } from './files'
import { announceUse, askPermission, notAllowed } from './permissions'
import { onPhone, platform, simulation } from './platform'
import { longestAbsence, stored } from './storage'

export type PictureSource = 'camera' | 'album'

/** Small enough for a slow network, and sharp enough to read a number plate. */
const longestSide = 1920
const quality = 70

const sourceNames = {
  lastPhoto: () => say('使用上次拍的照片', 'Use the last photo'),
  camera: () => say('拍照', 'Take photo'),
  album: () => say('从相册选择', 'Choose from album'),
}

/** Asks for the source where there are several. Returns undefined if the user cancels. */
const chooseSource = async <Source extends keyof typeof sourceNames>(
  sources: Source[],
): Promise<Source | undefined> =>
  sources[sources.length > 1 ? await choose(sources.map(one => sourceNames[one]())) : 0]

type Shot = Pick<Photo, 'webPath' | 'path' | 'format'> & {
  /** When the photo was found. */
  at?: number
}

/**
 * Photos that no form has got, since Android can end the app while the camera is open. The next start finds them, and then
 * the user can choose them for any form.
 */
const leftPhotos = stored<Shot[]>('leftPhotos')
const hour = 3_600_000
const ageOf = ({ at = 0 }: Pick<Shot, 'at'>) => Date.now() - at
const isKept = (shot: Pick<Shot, 'at'>) => ageOf(shot) < longestAbsence
/** A form stamps a photo from the camera with the present time and place, so an older one counts as one from the album. */
const sourceOf = (shot: Shot): PictureSource => (ageOf(shot) < hour ? 'camera' : 'album')
const keepPhoto = (shot: Shot) =>
  leftPhotos.set([
    ...(leftPhotos.get() ?? []).filter(isKept),
    { at: Date.now(), ...pick(shot, ['webPath', 'path', 'format']) },
  ])
function forgetPhoto({ webPath }: Shot) {
  const others = leftPhotos.get()?.filter(one => one.webPath !== webPath)
  leftPhotos.set(others?.length ? others : undefined)
}

/** Android keeps every photo that the app takes, which would fill the phone. */
async function deleteOldPhotos() {
  const directory = Directory.External
  const folder = 'Pictures'
  const { files } = await Filesystem.readdir({ directory, path: folder })
  for (const { name, mtime } of files)
    if (!isKept({ at: mtime })) await Filesystem.deleteFile({ directory, path: `${folder}/${name}` })
}
if (onPhone) {
  if (platform() === 'android') deleteOldPhotos().catch(() => {}) // the folder doesn't exist before the first photo
  void App.addListener('appRestoredResult', ({ methodName, success, data }) => {
    if (methodName === 'getPhoto' && success) keepPhoto(data)
  })
}

const noPermission = (cause?: Error) => notAllowed('相机或相册', 'the camera or the album', cause)

/** Returns no pictures if the user has cancelled. Only the message of the plugin's error tells that. */
function noPictures(cause: Error): File[] {
  if (/cancel|no images? picked/i.test(cause.message)) return []
  if (/denied/i.test(cause.message)) throw noPermission(cause)
  throw new Error(say('选择失败，请重试', 'That failed. Please try again.'), { cause })
}

/**
 * Lets the user take a photo or choose pictures. Returns them with their source, or none if the user cancels. Rejects with
 * `PermissionRefused` where the user allows no access.
 */
export async function choosePictures({
  sources = ['camera', 'album'],
  limit = 1,
}: { sources?: PictureSource[]; limit?: number } = {}) {
  const lastPhoto = sources.includes('camera')
    ? leftPhotos.get()?.find(one => isKept(one) && sources.includes(sourceOf(one)))
    : undefined
  const source = await chooseSource(lastPhoto ? ['lastPhoto', ...sources] : sources)
  if (!source) return { source, files: [] }
  if (lastPhoto) forgetPhoto(lastPhoto)
  if (source === 'lastPhoto')
    return { source: sourceOf(lastPhoto!), files: await filesOf([lastPhoto!]).catch(noPictures) }
  await announceUse('CAMERA')
  return { source, files: await (onPhone ? phonePictures : browserPictures)(source, limit).catch(noPictures) }
}

/** An iPhone's videos differ from MP4 in little but their name, by which pages and servers know what they take. */
const asMp4 = (video: File) =>
  /\.mov$/i.test(video.name)
    ? new File([video], video.name.replace(/mov$/i, 'mp4'), { type: 'video/mp4' })
    : video

/** Lets the user take or choose a video. */
export async function chooseVideo({ sources = ['camera', 'album'] }: { sources?: PictureSource[] }) {
  const source = await chooseSource(sources)
  if (!source) return { source, files: [] }
  await announceUse('CAMERA')
  const capture = source === 'camera'
  // The web view doesn't distinguish a refused permission from a cancelled choice.
  if (capture && !(await askPermission('CAMERA'))) throw noPermission()
  return { source, files: (await chooseFiles({ accept: 'video/*', capture })).map(asMp4) }
}

/** The duration of a video in seconds, or 0 if unknown. */
export async function durationOf(file: File) {
  const video = Object.assign(document.createElement('video'), { preload: 'metadata' })
  await new Promise(resolve => {
    video.addEventListener('loadedmetadata', resolve)
    video.addEventListener('error', resolve)
    setTimeout(resolve, 3000)
    video.src = URL.createObjectURL(file)
  })
  URL.revokeObjectURL(video.src)
  return Number.isFinite(video.duration) ? video.duration : 0
}

const filesOf = (photos: Shot[]) =>
  Promise.all(
    photos.map(async ({ webPath, path, format }) => {
      const content = await (await fetch(webPath!)).blob()
      return new File([content], path?.split('/').pop() ?? `photo.${format}`, { type: `image/${format}` })
    }),
  )

async function phonePictures(source: PictureSource, limit: number): Promise<File[]> {
  const size = { quality, width: longestSide, height: longestSide }
  const photos: Shot[] =
    source === 'album'
      ? (await Camera.pickImages({ ...size, limit })).photos
      : [await Camera.getPhoto({ ...size, source: CameraSource.Camera, resultType: CameraResultType.Uri })]
  return filesOf(firstOf(photos, limit))
}

async function browserPictures(source: PictureSource, limit: number) {
  if (simulation().camera === 'refused') throw new Error('User denied access to camera')
  const files = await chooseFiles({ accept: 'image/*', limit, capture: source === 'camera' })
  const pictures: File[] = []
  // One after another, since nine large pictures at once would fill a phone's memory.
  for (const file of files) pictures.push(await shrink(file).catch(() => file))
  return pictures
}

/** Reduces a photo to the size that a phone's camera plugin would give it. */
async function shrink(file: File) {
  if (file.type !== 'image/jpeg' || !globalThis.OffscreenCanvas) return file
  const picture = await createImageBitmap(file)
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height))
  const canvas = new OffscreenCanvas(picture.width * scale, picture.height * scale)
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  const content = await canvas.convertToBlob({ type: file.type, quality: quality / 100 })
  return new File([content], file.name, { type: file.type })
}
