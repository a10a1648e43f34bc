import { isEqual, pick } from 'es-toolkit'
import { messageOf, failingWith } from '@/api/operation'
import { cachePhotosInfo, getImgDataDoc, photoCodeOf } from '@/api/serviceStation/serviceOrder'
import type { VisitPhoto } from '@/api/uploads'
import { useMerge } from '@/kit/form/useMerge'
import { toast } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'

/** A kind of proof with its stored files: each `url` is the file as it came, `downUrl` the one with the watermark. */
export interface PhotoKind {
  id: string
  dicValue: string
  remark?: string
  photos: VisitPhoto[]
}

const draftFailure = '图片保存草稿箱出错'

/** The kinds of proof for an order type, with the photos of the order's draft. */
export async function restoreDraft(id: number, type?: string): Promise<PhotoKind[]> {
  const organizationId = useUserStore().settings?.organizationId
  const [kinds, draft] = await Promise.all([
    failingWith(
      '获取图片字典错误',
      getImgDataDoc({ dicCode: photoCodeOf(type), dicType: 'work_order_repair_photos', organizationId }),
    ),
    readDraft(id),
  ])
  const empty = kinds.map(kind => ({
    id: String(kind.dicCode),
    ...pick(kind, ['dicValue', 'remark']),
    photos: [],
  }))
  return withDraft(empty, draft) ?? empty
}

const readDraft = (id: number) => failingWith(draftFailure, cachePhotosInfo({ id, urlImg: [] }))

/** The kinds with the photos of a draft. Undefined if the order has none. */
function withDraft(
  kinds: PhotoKind[],
  { urlImg }: Awaited<ReturnType<typeof readDraft>>,
): PhotoKind[] | undefined {
  if (!urlImg.length) return
  return kinds.map(kind => {
    const { avatar = [], trueAvatar = [] } = urlImg.find(one => one.dicCode === kind.id) ?? {}
    return {
      ...kind,
      photos: avatar.map((downUrl, index) => ({ downUrl, url: trueAvatar[index] ?? downUrl })),
    }
  })
}

export const originals = ({ photos }: PhotoKind) => photos.map(({ url }) => url)

/** Saves the form's photos in the order's draft, which the whole crew edits. Saves run one after the other. */
export function useDraft(id: number, kinds: () => PhotoKind[]) {
  const { begin, catchUp, saved, stored } = useMerge(kinds, async last =>
    withDraft(last, await readDraft(id)),
  )
  let last: Promise<unknown> = Promise.resolve()

  async function send() {
    await catchUp()
    const urlImg = kinds().map(kind => ({
      dicCode: kind.id,
      avatar: kind.photos.map(({ url, downUrl }) => downUrl ?? url),
      trueAvatar: originals(kind),
    }))
    await cachePhotosInfo({ id, urlImg })
    saved()
  }
  return {
    begin,
    holdsAll: () => isEqual(stored(), kinds()),
    save: () => (last = last.then(send).catch(error => toast(messageOf(error, draftFailure)))),
    /** Waits for the saves, and brings the whole crew's photos into the form. */
    complete: () => last.then(catchUp),
  }
}
