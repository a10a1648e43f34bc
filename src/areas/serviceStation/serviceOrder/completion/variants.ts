import type PhotoGrid from '@/kit/media/PhotoGrid.vue'

type GridSettings = Partial<InstanceType<typeof PhotoGrid>['$props']>

/** What differs between the two pages on which an order is completed. */
export interface Variant {
  pictures: (orderNo: string) => GridSettings
  video: GridSettings
  videoWatermark: string
  /** The watermark's text for an unknown address. */
  noAddress: string
  /** Compares the nameplate with the order's VIN, and offers the track. */
  readsNameplate?: true
  /** Covers the page while a video goes up. */
  waitsForVideo?: true
  savesShutDownAtOnce?: true
  asksForReplacement?: true
}

const mostVideoBytes = 50 * 1024 * 1024

/** The page that follows the start of the repair. */
export const stepPhotos: Variant = {
  pictures: workOrderNo => ({
    limit: 20,
    fields: () => ({ workOrderNo }),
    texts: { failed: '图片上传失败,请稍微重试！' },
  }),
  video: {
    videoSeconds: 180,
    accepts: ({ name, size }) => name.endsWith('mp4') && size <= mostVideoBytes,
    texts: {
      failed: '视频上传失败,请稍后重试！',
      nothingChosen: '上传失败',
      refused: '请上传mp4格式视频,大小不超过50M,且视频最大时长不可超过3分钟!',
    },
  },
  videoWatermark: '上传视频',
  noAddress: '',
  readsNameplate: true,
}

/** The page that the list opens, for many photos at once. */
export const proofUpload: Variant = {
  pictures: () => ({
    limit: 10,
    several: true,
    fields: () => ({ fileType: 'image' }),
    texts: { failed: '文件上传失败', nothingChosen: '选择图片失败' },
  }),
  video: {
    videoSeconds: Infinity,
    fields: () => ({ fileType: 'video' }),
    texts: { failed: '文件上传失败', nothingChosen: '获取视频文件失败' },
  },
  videoWatermark: '',
  noAddress: '未知地址',
  waitsForVideo: true,
  savesShutDownAtOnce: true,
  asksForReplacement: true,
}
