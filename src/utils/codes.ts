import type { Tone } from '@/runtime/pages'
import { dictTabs } from './dictionary'
import { usualTone } from './tones'

/** A translated text is a function: `() => t('order.closed')`. */
type Row<Code> = readonly [code: Code, text: string | (() => string), tone?: Tone]
const wordsOf = (text: Row<never>[1] = '') => (typeof text === 'string' ? text : text())
/** Any value that a field of codes may hold. */
type Given = string | number | null | undefined
/** If the field's type lists its codes, each needs a row. Any other field may hold anything. */
type Covered<Field, Code extends string | number> = string extends Field
  ? Given
  : number extends Field
    ? Given
    : Code | `${Code}` | '' | null | undefined

/** The codes of an object that names them: `{ open: 1, closed: 2 } as const`. */
export type CodeOf<Names> = Names[keyof Names]

/**
 * The texts and colours of a field's codes: `codes([[1, '待处理', 'amber'], [2, '已关闭', 'grey']])`. The number 1 and the text
 * "1" are the same code, and an unknown code has no text. The compiler reports codes without a row, unless
 * `codes<OrderStatus>(…)` allows them.
 */
export function codes<const Code extends string | number>(rows: readonly Row<Code>[]) {
  const rowOf = (code: Given) => rows.find(([one]) => String(one) === String(code))
  const textOf = (code: Given) => wordsOf(rowOf(code)?.[1])
  const tone = (code: Given): Tone => rowOf(code)?.[2] ?? usualTone(textOf(code))
  const entries = () => rows.map(([dicCode, text]) => ({ dicCode, dicValue: wordsOf(text) }))
  return {
    text: <Field extends Given>(code: Field & Covered<Field, Code>) => textOf(code),
    tone,
    /** For `ToneTag` and the tags of a `RecordCard`. */
    tag: <Field extends Given>(code: Field & Covered<Field, Code>) => ({
      text: textOf(code),
      tone: tone(code),
    }),
    /** For `DictRow`, `FilterBar` and the sheets. */
    entries,
    /** For `ChoiceRow`. */
    choices: () => entries().map(({ dicCode: value, dicValue: label }) => ({ label, value })),
    /** For `TabStrip`. The first tab shows all, and has no value. */
    tabs: (all?: string) => dictTabs(entries(), all),
  }
}
