import { isEmpty } from './form'

/** A missing figure is a dash alone. */
export const withUnit = (figure: number | string | null | undefined, unit: string) =>
  isEmpty(figure) ? '-' : `${figure}${unit}`

export const withCommas = (digits: string) => digits.replace(/\B(?=(\d{3})+$)/g, ',')

/** 1234.5 becomes "1,234.5", and no number an empty text. */
export function groupDigits(value?: number | null) {
  if (value === undefined || value === null || Number.isNaN(value)) return ''
  const [whole, fraction] = value
    .toLocaleString('en', { useGrouping: false, maximumFractionDigits: 20 })
    .split('.')
  return withCommas(whole) + (fraction ? `.${fraction}` : '')
}

/**
 * Some keyboards have wide digits, or a comma for the point. Those with which a box divides thousands have three digits
 * behind them.
 */
const withPoint = (typed: string) => typed.normalize('NFKC').replace(/,(?=\d?$)/, '.')

/** What is left of a decimal number as it is typed: digits with one point, and at most so many behind that. */
export function decimalText(typed: string, decimals = Infinity) {
  const [whole, ...fractions] = withPoint(typed)
    .replace(/[^\d.]/g, '')
    .split('.')
  return fractions.length ? `${whole}.${fractions.join('').slice(0, decimals)}` : whole
}

/** A number with more digits than these isn't exact. */
const exactDigits = 15

/**
 * Reads a number while it is being typed: the text to show, without what belongs to no number and with commas,
 * and its value so far.
 */
export function typedNumber(
  typed: string,
  decimals: number,
  signed = false,
): { text: string; value: number | null } {
  const sign = signed && typed.trimStart().startsWith('-') ? '-' : ''
  const digits = withPoint(typed).replace(decimals ? /[^\d.]/g : /\D/g, '')
  const [, typedWhole, fraction = ''] = /^\.*(\d*)(\.\d*)?/.exec(digits)!
  const whole = typedWhole.slice(0, exactDigits)
  const kept = fraction.slice(0, Math.min(decimals, exactDigits - whole.length) + 1)
  return { text: sign + withCommas(whole) + kept, value: whole ? Number(sign + whole + kept) || 0 : null }
}
