import type { Directive } from 'vue'

/**
 * For Vant's pickers. Their wheels are lists that hold buttons in place of items, which screen readers can't count. Of
 * each wheel only the chosen entry takes the focus: one further away would push the others out of sight.
 */
export const vWheels: Directive<HTMLElement> = picker => {
  for (const wheel of picker.querySelectorAll('.van-picker-column__wrapper'))
    wheel.setAttribute('role', 'group')
  for (const entry of picker.querySelectorAll<HTMLElement>('.van-picker-column__item')) {
    const isChosen = entry.matches('.van-picker-column__item--selected')
    entry.tabIndex = isChosen ? 0 : -1
    entry.setAttribute('aria-pressed', String(isChosen))
  }
}
