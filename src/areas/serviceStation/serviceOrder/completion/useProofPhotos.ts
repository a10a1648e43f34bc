import { messageOf } from '@/api/operation'
import { systemTime } from '@/api/serviceStation/serviceOrder'
import { photoStores } from '@/api/uploads'
import { useVideoStore } from '@/areas/serviceStation/components/videoStore'
import { locate, noPosition, unknownAddress, type Spot } from '@/areas/serviceStation/serviceOrder/position'
import type { PictureSource } from '@/device/camera'
import { whyNoPosition } from '@/device/location'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import { getCommonTime } from '@/utils/getCommonTime'
import type { PhotoKind } from './draft'
import type { Variant } from './variants'

const isVideoKind = (code: string) => code.includes('videos') || code === 'breakdownVideos'

/** The settings of the photo grids for the proof of a repair. A photo's watermark tells when and where it was taken. */
export function useProofPhotos(variant: Variant, orderNo: () => string) {
  const { hasGone } = usePage()
  let spot: Spot | undefined
  async function findSpot() {
    spot = (await locate()) ?? spot
    if (spot?.address && spot.address !== unknownAddress) return
    locating = undefined
    if (!spot && !hasGone()) toast(await whyNoPosition(noPosition))
  }
  /** The search for the place. Without a result it is empty, and the next photo or the completion searches again. */
  let locating: Promise<void> | undefined = findSpot()

  async function watermarkOf(source: PictureSource) {
    if (source === 'album') return '相册上传'
    if (spot) void (locating ??= findSpot())
    const time = await systemTime().then(
      ({ data }) => data,
      error => toast(messageOf(error, '获取系统时间失败')),
    )
    return [time || getCommonTime(), orderNo(), spot?.address || variant.noAddress, '拍照上传'].join(' | ')
  }
  const store = photoStores.stationOriginals
  const videoStore = variant.waitsForVideo ? useVideoStore(store) : store
  return {
    gridOf: ({ id }: PhotoKind) =>
      isVideoKind(id)
        ? { ...variant.video, store: videoStore, limit: 1, watermark: () => variant.videoWatermark }
        : { ...variant.pictures(orderNo()), store, watermark: watermarkOf },
    /** The crew's place, if the phone finds it. */
    async place() {
      await (locating ??= findSpot())
      return spot
    },
  }
}
