import type { Directive } from 'vue'

/**
 * Improves Vant's pickers for screen readers and keys: the entries count as a group of buttons, and only the chosen one of
 * each wheel can get the focus, since others would scroll the wheel.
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
