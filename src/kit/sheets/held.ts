import { computed, ref, watch, type Ref } from 'vue'
import { useStackPage } from '@/runtime/stack'
import { isSending as isPageSending } from '@/runtime/submissions'

/**
 * A sheet stays with a request that began in it: the answer often closes it, and would else close the next one.
 * Nothing in it can be tapped meanwhile, while the back key leaves the page.
 */
export function useHeld(show: Ref<boolean>) {
  const page = useStackPage()
  const isSending = computed(() => isPageSending(page))
  const isHeld = ref(false)
  watch(isSending, () => (isHeld.value = isSending.value && show.value), { flush: 'sync' })
  watch(show, () => (isHeld.value = false), { flush: 'sync' })
  return { isSending, isHeld }
}
