import { onScopeDispose, ref, watch } from 'vue'

/**
 * Shows a popup and waits for its answer. Returns false if the popup closes without `confirm`. Where it comes before
 * sending, use it in the submission's `confirm`.
 */
export function usePopupQuestion() {
  const show = ref(false)
  let answer: ((isConfirmed: boolean) => void) | undefined
  watch(show, isShown => isShown || answer?.(false), { flush: 'sync' })
  onScopeDispose(() => answer?.(false))
  return {
    show,
    ask() {
      show.value = true
      return new Promise<boolean>(resolve => (answer = resolve))
    },
    confirm() {
      answer?.(true)
      show.value = false
    },
  }
}
