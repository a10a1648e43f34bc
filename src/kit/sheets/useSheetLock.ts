import { computed, ref, watch, type Ref } from 'vue'
import { lacksAnswer } from '@/request/repeats'
import { refreshPage, useStackPage } from '@/runtime/stack'
import { isSending as isPageSending } from '@/runtime/submissions'

/**
 * Locks a sheet while a request from it is under way. The answer often closes the sheet, and must not close another one. The
 * back key still leaves the page. If the answer got lost, the page loads again when the sheet closes.
 */
export function useSheetLock(show: Ref<boolean>) {
  const page = useStackPage()
  const isSending = computed(() => isPageSending(page))
  const isLocked = ref(false)
  watch(isSending, () => (isLocked.value = isSending.value && show.value), { flush: 'sync' })
  watch(show, () => (isLocked.value = false), { flush: 'sync' })
  watch(show, isOpen => !isOpen && lacksAnswer(page) && refreshPage(page))
  return { isSending, isLocked }
}
