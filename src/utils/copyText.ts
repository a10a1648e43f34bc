import { writeClipboard } from '@/device/clipboard'
import { toast } from '@/runtime/feedback'

/** Copies a text and says how that went. `typeName` names it when there is none. */
export async function copyText(text?: string | number | null, typeName = '内容', done = '复制成功') {
  if (!text) return toast(`${typeName}不能为空`)
  try {
    await writeClipboard(String(text))
    toast(done, { icon: 'success' })
  } catch {
    toast('复制失败')
  }
}
