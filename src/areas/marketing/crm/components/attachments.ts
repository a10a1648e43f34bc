import { messageOf } from '@/api/operation'
import { getAttachUrl } from '@/api/uploads'
import { isInSight, loading, toast } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { previewFile } from '@/services/preview'

/** Shows a stored file, which a record names by its address or by its key. */
export async function previewAttachment(url: string, fileName?: string) {
  const page = topPage.value
  const addressOf = async (fileKey: string) => (await loading('加载中', () => getAttachUrl({ fileKey }))).data
  try {
    const address = url.startsWith('http') ? url : await addressOf(url)
    if (isInSight({ page })) await previewFile(address, fileName)
  } catch (error) {
    if (isInSight({ page })) toast(messageOf(error, '获取预览地址失败'))
  }
}

/** For a `PhotoGrid` with the pictures of papers, from the camera or the album. */
export const paperPictures = {
  sources: ['camera', 'album'] as ('camera' | 'album')[],
  texts: { failed: '上传失败，请稍后再试' },
}
