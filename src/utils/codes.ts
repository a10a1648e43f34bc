import { toValue } from 'vue'
import type { Tone } from '@/runtime/pages'
import { dictTabs } from './dictionary'
import { usualTone } from './tones'

/** A text that is translated comes as a function: `() => t('order.closed')`. */
type Row<Code> = readonly [code: Code, text: string | (() => string), tone?: Tone]
type Given = string | number | null | undefined

/** Any code of an object that names them: `{ open: 1, closed: 2 } as const`. */
export type CodeOf<Names> = Names[keyof Names]

/**
 * What the codes of a field mean, written once: `codes([[1, '待处理', 'amber'], [2, '已关闭', 'grey']])`.
 * The number 1 and the text "1" are the same code; an unknown one has no text.
 */
export function codes<const Code extends string | number>(rows: readonly Row<Code>[]) {
  const rowOf = (code: Given) => rows.find(([one]) => String(one) === String(code))
  const text = (code: Given) => toValue(rowOf(code)?.[1]) ?? ''
  const tone = (code: Given): Tone => rowOf(code)?.[2] ?? usualTone(text(code))
  const entries = () => rows.map(([dicCode, text]) => ({ dicCode, dicValue: toValue(text) }))
  return {
    text,
    tone,
    /** For `ToneTag` and the tags of a `RecordCard`. */
    tag: (code: Given) => ({ text: text(code), tone: tone(code) }),
    /** For `DictRow`, `FilterBar` and the sheets. */
    entries,
    /** For `TabStrip`, after a tab for all, which has no value. */
    tabs: (all?: string) => dictTabs(entries(), all),
  }
}
