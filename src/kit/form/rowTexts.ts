import { inject, type InjectionKey } from 'vue'

/** The id of the text box in a row, which the row's label names: a tap on it goes there. */
export const labelledBox: InjectionKey<string> = Symbol('labelledBox')

/** For a group of radios in a row: what its "是" and "否" are about. */
export function useRowLabel() {
  const box = inject(labelledBox, undefined)
  return { 'aria-labelledby': box && `${box}-label` }
}

/** What an empty row says, and the title of the sheet that it opens. That names the field, if only by its label. */
export function rowTexts(label: unknown, placeholder?: string) {
  const name = String(label ?? '').replace(/[:：]$/, '')
  const hint = placeholder ?? `请选择${name}`
  return { hint, title: /^请选择./.test(hint) ? hint : name || hint }
}
