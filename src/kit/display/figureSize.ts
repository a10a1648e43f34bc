import { sumBy } from 'es-toolkit'

/** The width in ems. */
const widthOf = (text: string) =>
  sumBy([...text], letter => (/[.,]/.test(letter) ? 0.3 : letter < '\xff' ? 0.6 : 1))

/** The font size, up to `largest`, at which the longest figure fits into a row of `inRow` figures. */
export function figureSize(largest: number, inRow: number, ...figures: string[]) {
  const longest = Math.max(...figures.map(widthOf))
  return `min(${largest}px, ${Math.round(600 / inRow / longest)} * var(--unit))`
}
