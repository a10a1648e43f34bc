import type { Directive } from 'vue'

/** For Vant's pickers. Their wheels are lists that hold buttons in place of items, which screen readers can't count. */
export const vWheels: Directive<HTMLElement> = picker => {
  for (const wheel of picker.querySelectorAll('.van-picker-column__wrapper'))
    wheel.setAttribute('role', 'group')
}
