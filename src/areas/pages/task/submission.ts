import { ref } from 'vue'
import { messageOf } from '@/api/operation'
import { toast } from '@/runtime/feedback'
import { onUnload } from '@/runtime/lifecycle'

interface Submission {
  send: () => Promise<unknown>
  /** Half a second after the success. */
  leave: () => unknown
  done?: string
  failed?: string
}

/** Sends a form once and says how it went. After a failure the user can try again. */
export function useSubmission() {
  const sending = ref(false)
  let leaving: ReturnType<typeof setTimeout> | undefined
  onUnload(() => clearTimeout(leaving))

  async function submit({ send, leave, done = '操作成功', failed = '操作失败' }: Submission) {
    if (sending.value) return
    sending.value = true
    try {
      await send()
      toast(done, { icon: 'success' })
      leaving = setTimeout(leave, 500)
    } catch (error) {
      toast(messageOf(error, failed))
      sending.value = false
    }
  }
  return { sending, submit }
}
