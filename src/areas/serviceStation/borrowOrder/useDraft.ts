import { ref } from 'vue'
import { newId } from '@/device/ids'
import { doneOnce } from '@/kit/form/doneOnce'
import { useEnd } from '@/kit/form/useEnd'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { useRecord } from '@/kit/page/useRecord'
import { exactNumber } from '@/utils/number'

/** The form of a borrow order or a settlement that isn't submitted yet: a new one, a copy or a draft. */
export function useDraft<Form extends { ended: boolean }, Body extends object>(
  { id, copy, borrowId }: { id?: string; copy?: string; borrowId?: string },
  order: {
    kind: string
    blank: () => Form | Promise<Form>
    load: (id: number, isCopy: boolean) => Promise<Form>
    failed: string
    bodyOf: (form: Form) => Body
    /** Answers with the order's id, alone or in a record. After a change, it may be missing. */
    save: (body: Body & { id?: number }) => Promise<number | { id: number } | undefined>
  },
) {
  const isCopy = copy === 'true'
  const mode = id ? (isCopy ? '复制' : '编辑') : '新建'
  const record = useRecord(() => (id ? order.load(exactNumber(id), isCopy) : order.blank()), {
    failed: order.failed,
  })
  useUnsaved(`${order.kind}/${mode}${id ?? borrowId ?? ''}`, record, { isTyped: field => field !== 'ended' })

  /** The id of the draft. A new order has one after its first save. */
  const storedId = ref(mode === '编辑' ? exactNumber(id) : undefined)
  const hasEnded = useEnd(async () =>
    Boolean(storedId.value && (await order.load(storedId.value, false)).ended),
  )
  /** Saves the draft, and makes the `key` of the submission that follows: each save has another. */
  const store = doneOnce(async (body: Body) => {
    const answer = await order.save({ ...body, id: storedId.value })
    storedId.value = (typeof answer === 'object' ? answer.id : answer) ?? storedId.value
    return { id: storedId.value!, key: newId() }
  })

  return { mode, record, storedId, hasEnded, store: (form: Form) => store(order.bodyOf(form)) }
}
