import { onScopeDispose, ref, watch } from 'vue'

/**
 * A popup that a step waits for. Closed in any way but `confirm`, or gone with what it was about, it answers no. One that
 * asks before a form is sent belongs into its `confirm`: what is corrected after a lost answer is then still that form's.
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
