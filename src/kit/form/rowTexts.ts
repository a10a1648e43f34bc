import type { InjectionKey } from 'vue'

/** The id of the text box in a row, which the row's label names: a tap on it goes there. */
export const labelledBox: InjectionKey<string> = Symbol('labelledBox')

/** What an empty row says, and the title of the sheet that it opens. That names the field, if only by its label. */
export function rowTexts(label: unknown, placeholder?: string) {
  const name = String(label ?? '').replace(/[:：]$/, '')
  const hint = placeholder ?? `请选择${name}`
  return { hint, title: /^请选择./.test(hint) ? hint : name || hint }
}
