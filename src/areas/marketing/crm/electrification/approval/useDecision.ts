import { useSubmit } from '@/kit/form/useSubmit'
import type { LoadedRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { onShow } from '@/runtime/lifecycle'
import { useUserStore } from '@/store/modules/user'

export const say = (message: string) => toast(message, { duration: 3000 })

/** Sends an approver's decision, and shows the case as it then stands. */
export function useDecision(record: LoadedRecord) {
  onShow(record.refresh)
  const { submit } = useSubmit(record)
  const send = (decision: () => Promise<unknown>, question = '') =>
    submit({
      confirm: Boolean(question) && { content: question },
      loading: '提交中...',
      sendsInput: true,
      send: decision,
      failed: '网络超时',
      next() {
        say('提交成功')
        return record.refresh()
      },
    })
  // A guest has come by a link, and has no page to go back to.
  return { send, hasWayBack: Boolean(useUserStore().token) }
}
