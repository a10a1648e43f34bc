import { h, type VNode } from 'vue'

/** Parts of a text that don't break, with their punctuation. */
const whole =
  /([(（＜≥]?(?:\d{4}-\d\d-\d\d(?: [\d:]+)?|[A-Z\d]{11,}|\d[\d.,]*[\p{Script=Han}㎡]|有限公司)[)）、，,；。]*)/u

/** A date with its time may break between the two. */
const date = /^(\S+)(?= )/

const keepWhole = (text: string, pattern: RegExp): (string | VNode)[] =>
  text
    .split(pattern)
    .map((part, index) => (index % 2 ? h('span', { class: 'whole' }, keepWhole(part, date)) : part))

/** A text in which dates, long numbers, numbers with their unit, and "有限公司" don't break, unlike in plain text. */
export const WholeText = ({ text }: { text?: unknown }) => keepWhole(String(text ?? ''), whole)
