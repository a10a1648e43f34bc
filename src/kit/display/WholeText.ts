import { h, type VNode } from 'vue'

/** With the signs that must stay beside them. */
const whole =
  /([(（＜≥]?(?:\d{4}-\d\d-\d\d(?: [\d:]+)?|[A-Z\d]{11,}|\d[\d.,]*[\p{Script=Han}㎡]|有限公司)[)）、，,；。]*)/u

/** Where a date and its time don't fit into one line either, only they part. */
const date = /^(\S+)(?= )/

const keepWhole = (text: string, pattern: RegExp): (string | VNode)[] =>
  text
    .split(pattern)
    .map((part, index) => (index % 2 ? h('span', { class: 'whole' }, keepWhole(part, date)) : part))

/**
 * A text whose dates, long numbers, numbers with their unit, and "有限公司" go to the next line whole. By itself
 * a browser breaks them.
 */
export const WholeText = ({ text }: { text?: unknown }) => keepWhole(String(text ?? ''), whole)
