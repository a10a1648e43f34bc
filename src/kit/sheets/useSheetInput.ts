import { isEqual } from 'es-toolkit'
import { onMounted, type Ref } from 'vue'
import { inputFor, nameOfEntry } from '@/kit/form/sameEntry'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { useStackPage } from '@/runtime/stack'

/**
 * Keeps what is typed into a sheet until that is closed, also while the app is away. One that was corrected since a try without
 * an answer opens by itself after a restart: that try may have taken away the button that leads there. So the sheet stands
 * outside of what that button depends on.
 *
 *     useSheetInput(() => `refusal/${order.id}`, show, () => form)
 */
export function useSheetInput<Data extends object>(
  about: () => string,
  show: Ref<boolean>,
  form: () => Data,
) {
  const rules = { isNew: true, correctsSent: true } // about one thing, a sheet sends one at most
  useUnsaved(about, () => (show.value ? form() : undefined), rules)
  const page = useStackPage()
  onMounted(() => {
    const input = inputFor(page, nameOfEntry(page, about()), rules)
    if (input?.isSame && input.sent && !isEqual(input.typed, input.sent)) show.value = true
  })
}
