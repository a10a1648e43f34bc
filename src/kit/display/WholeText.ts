import { h } from 'vue'

/** With the brackets and commas that must stay beside them. */
const whole =
  /([(（]?(?:\d{4}-\d\d-\d\d(?: [\d:]+)?|[A-Z\d]{12,}|\d[\d.,]*[\p{Script=Han}㎡])[)）、，,；。]*)/u

/** A text whose dates, long numbers, and numbers with their unit go to the next line whole. A browser breaks them, too. */
export const WholeText = ({ text }: { text?: unknown }) =>
  String(text ?? '')
    .split(whole)
    .map((part, index) => (index % 2 ? h('span', { class: 'whole' }, part) : part))
