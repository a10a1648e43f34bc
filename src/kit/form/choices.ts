import { useEventListener } from '@vant/use'
import { isEqual } from 'es-toolkit'
import type { Ref } from 'vue'
import type { StackPage } from '@/runtime/stack'
import { hasTyped, noteTyped } from '@/runtime/typing'

const choices =
  '.van-popup, .stepper, [role=radio], [role=checkbox], [role=switch], [role=option], [aria-pressed]'
/**
 * Whether a tap there chooses something: on a control, or in a card beside its boxes to tick, such as on a row or "全选".
 * Tabs, folds and buttons let the page fill in fields, too. Older web views know no `:has`, and would fail at each tap.
 */
const isChoice = (tapped: Element) =>
  tapped.closest(choices) ?? tapped.closest('.card')?.querySelector('[role=checkbox]')

/** What a choice has changed in the `open` form by the end of its tap counts as typed. What comes later, the page fills in. */
export function hearChoices(page: StackPage, open: Readonly<Ref<unknown>>, typed: () => unknown) {
  function hear({ target }: Event) {
    const form = open.value
    if (!form || hasTyped(page) || !isChoice(target as Element)) return
    const before = typed()
    setTimeout(() => {
      const now = open.value === form ? typed() : undefined
      if (now && !isEqual(now, before)) noteTyped(page)
    })
  }
  useEventListener('click', hear, { capture: true })
}
