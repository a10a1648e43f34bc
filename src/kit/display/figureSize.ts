import { sumBy } from 'es-toolkit'

/** In ems. */
const widthOf = (text: string) =>
  sumBy([...text], letter => (/[.,]/.test(letter) ? 0.3 : letter < '\xff' ? 0.6 : 1))

/** As large as a row of so many allows the longest: a sum of nine digits stays on one line, on a narrow phone too. */
export function figureSize(largest: number, inRow: number, ...figures: string[]) {
  const longest = Math.max(...figures.map(widthOf))
  return `min(${largest}px, ${Math.round(600 / inRow / longest)} * var(--unit))`
}
