import { writeClipboard } from '@/device/clipboard'
import { toast } from '@/runtime/feedback'

/** Copies a text, and shows the result. `typeName` is its name in the message about an empty one. */
export async function copyText(text?: string | number | null, typeName = '内容', done = '复制成功') {
  if (!text) return toast(`${typeName}不能为空`)
  try {
    await writeClipboard(String(text))
    toast(done, { icon: 'success' })
  } catch {
    toast('复制失败')
  }
}
