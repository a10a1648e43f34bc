import { ref } from 'vue'
import { isRefusal } from '@/api/operation'
import { mayHaveStored } from '@/request/repeats'
import { onRefusal } from '@/runtime/lifecycle'
import { useStackPage } from '@/runtime/stack'

/**
 * Whether what a form is about has ended, or passed to somebody else, while its user was writing. That is asked after each
 * refusal, but not once an answer got lost: the form itself may have ended it then, and can still be corrected. A form that
 * edits a record has that record's `takeState` and `isOver` for it.
 */
export function useEnd(isOver: () => Promise<boolean>) {
  const page = useStackPage()
  const hasEnded = ref(false)
  onRefusal(async () => {
    if (!mayHaveStored(page)) hasEnded.value = await isOver().catch(isRefusal)
  })
  return hasEnded
}
