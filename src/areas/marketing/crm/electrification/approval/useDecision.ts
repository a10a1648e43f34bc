import { useSubmit, type Submission } from '@/kit/form/useSubmit'
import type { LoadedRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'

/** Sends an approver's decision, and loads the case again. */
export function useDecision(record: LoadedRecord) {
  const { submit } = useSubmit(record)
  const send = (decision: () => Promise<unknown>, asked: Pick<Submission<unknown>, 'checks' | 'confirm'>) =>
    submit({
      ...asked,
      loading: '提交中...',
      send: decision,
      failed: '网络超时',
      next() {
        toast('提交成功', { duration: 3000 })
        return record.refresh()
      },
    })
  // A guest has come by a link, and has no page to go back to.
  return { send, hasWayBack: Boolean(useUserStore().token) }
}
