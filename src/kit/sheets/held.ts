import { computed, ref, watch, type Ref } from 'vue'
import { useStackPage } from '@/runtime/stack'
import { isSending as isPageSending } from '@/runtime/submissions'

/**
 * Locks a sheet while a request from it is under way. The answer often closes the sheet, and must not close another one. The
 * back key still leaves the page.
 */
export function useHeld(show: Ref<boolean>) {
  const page = useStackPage()
  const isSending = computed(() => isPageSending(page))
  const isHeld = ref(false)
  watch(isSending, () => (isHeld.value = isSending.value && show.value), { flush: 'sync' })
  watch(show, () => (isHeld.value = false), { flush: 'sync' })
  return { isSending, isHeld }
}
