import { messageOf } from '@/api/operation'
import {
  cachePhotosInfo,
  getImgDataDoc,
  isRequiredKind,
  photoCodeOf,
} from '@/api/serviceStation/serviceOrder'
import type { VisitPhoto } from '@/api/uploads'
import { toast } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'
import { saying } from '@/areas/serviceStation/components/station'

/** A kind of proof with its stored files: each `url` is the file as it came, `downUrl` the one with the watermark. */
export interface PhotoKind {
  dicCode: string
  dicValue: string
  isWrite: boolean
  photos: VisitPhoto[]
}

const draftFailure = '图片保存草稿箱出错'

/** The kinds of an order type, with what the order's draft holds. Nothing can be added before that is known. */
export async function restoreDraft(id: number, type?: string): Promise<PhotoKind[]> {
  const organizationId = useUserStore().settings?.organizationId
  const [kinds, { urlImg }] = await Promise.all([
    saying(
      '获取图片字典错误',
      getImgDataDoc({ dicCode: photoCodeOf(type), dicType: 'work_order_repair_photos', organizationId }),
    ),
    saying(draftFailure, cachePhotosInfo({ id, urlImg: [] })),
  ])
  return kinds.map(kind => {
    const { avatar = [], trueAvatar = [] } = urlImg.find(one => one.dicCode === kind.dicCode) ?? {}
    return {
      dicCode: String(kind.dicCode),
      dicValue: kind.dicValue,
      isWrite: isRequiredKind(kind),
      photos: avatar.map((downUrl, index) => ({ downUrl, url: trueAvatar[index] ?? downUrl })),
    }
  })
}

export const originals = ({ photos }: PhotoKind) => photos.map(({ url }) => url)

/** Saves one draft after another, so that an older one never overtakes a newer. */
export function draftSaver(id: number) {
  let last: Promise<unknown> = Promise.resolve()
  return {
    save(kinds: PhotoKind[]) {
      const urlImg = kinds.map(kind => ({
        dicCode: kind.dicCode,
        avatar: kind.photos.map(({ url, downUrl }) => downUrl ?? url),
        trueAvatar: originals(kind),
      }))
      last = last
        .then(() => cachePhotosInfo({ id, urlImg }))
        .catch(error => toast(messageOf(error, draftFailure)))
    },
    saved: () => last,
  }
}
