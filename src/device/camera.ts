import { Camera, CameraResultType, CameraSource } from '@capacitor/camera'
import { choose } from '@/runtime/feedback'
import { chooseFiles } from './files'
import { aboutToUse } from './permissions'
import { onPhone, simulation } from './platform'

export type PictureSource = 'camera' | 'album'

/** Small enough for a slow network, sharp enough to read a number plate. */
const longestSide = 1920
const quality = 70

const names: Record<PictureSource, string> = { camera: '拍照', album: '从相册选择' }

/**
 * Lets the user take a photo, or choose pictures from the album, and answers with them and where they come from.
 * No pictures: the user cancelled, or refused the camera.
 */
export async function choosePictures({
  sources = ['camera', 'album'],
  limit = 1,
}: { sources?: PictureSource[]; limit?: number } = {}) {
  const source = sources.length > 1 ? sources[await choose(sources.map(one => names[one]))] : sources[0]
  if (source) await aboutToUse('CAMERA')
  const files = source ? await (onPhone ? phonePictures : browserPictures)(source, limit).catch(() => []) : []
  return { source, files }
}

/** Lets the user film, or choose a video from the album. */
export async function chooseVideo(source: PictureSource) {
  await aboutToUse('CAMERA')
  return chooseFiles({ accept: 'video/*', capture: source === 'camera' })
}

async function phonePictures(source: PictureSource, limit: number): Promise<File[]> {
  const size = { quality, width: longestSide, height: longestSide }
  const photos =
    source === 'album'
      ? (await Camera.pickImages({ ...size, limit })).photos
      : [await Camera.getPhoto({ ...size, source: CameraSource.Camera, resultType: CameraResultType.Uri })]
  return Promise.all(
    photos.slice(0, limit).map(async ({ webPath, path, format }) => {
      const content = await (await fetch(webPath!)).blob()
      return new File([content], path?.split('/').pop() ?? `photo.${format}`, { type: `image/${format}` })
    }),
  )
}

async function browserPictures(source: PictureSource, limit: number) {
  if (simulation().camera === 'refused') throw new Error('User denied access to camera')
  const files = await chooseFiles({ accept: 'image/*', limit, capture: source === 'camera' })
  return Promise.all(files.map(file => shrink(file).catch(() => file)))
}

/** A photo as a phone's camera plugin would give it. Other pictures stay as they are. */
async function shrink(file: File) {
  if (file.type !== 'image/jpeg' || !globalThis.OffscreenCanvas) return file
  const picture = await createImageBitmap(file)
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height))
  const canvas = new OffscreenCanvas(picture.width * scale, picture.height * scale)
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  const content = await canvas.convertToBlob({ type: file.type, quality: quality / 100 })
  return new File([content], file.name, { type: file.type })
}
