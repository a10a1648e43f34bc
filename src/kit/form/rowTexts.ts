import { inject, type InjectionKey } from 'vue'

/** The id of a row's text box, for the row's label. */
export const labelledBox: InjectionKey<string> = Symbol('labelledBox')

/** Names a group of radio buttons after its row. */
export function useRowLabel() {
  const box = inject(labelledBox, undefined)
  return { 'aria-labelledby': box && `${box}-label` }
}

/** The placeholder of an empty row, and the title of the sheet that a tap opens. */
export function rowTexts(label: unknown, placeholder?: string) {
  const name = String(label ?? '').replace(/[:：]$/, '')
  const hint = placeholder ?? `请选择${name}`
  return { hint, title: /^请选择./.test(hint) ? hint : name || hint }
}
