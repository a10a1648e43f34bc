import { h } from 'vue'

/** With the brackets and commas that must stay beside them. */
const whole = /([(（]?(?:\d{4}-\d\d-\d\d(?: [\d:]+)?|[A-Z\d]{12,})[)）、，,；。]*)/

/** A text whose dates and long numbers go to the next line whole. A browser alone breaks them, too. */
export const WholeText = ({ text }: { text?: unknown }) =>
  String(text ?? '')
    .split(whole)
    .map((part, index) => (index % 2 ? h('span', { class: 'whole' }, part) : part))
