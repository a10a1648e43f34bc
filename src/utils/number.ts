import { isEmpty } from './form'

/** A figure with its unit, or "-" if it is missing. */
export const withUnit = (figure: number | string | null | undefined, unit: string) =>
  isEmpty(figure) ? '-' : `${figure}${unit}`

export const withCommas = (digits: string) => digits.replace(/\B(?=(\d{3})+$)/g, ',')

/** 1234.5 becomes "1,234.5". A missing number becomes "". */
export function groupDigits(value?: number | null) {
  if (value === undefined || value === null || Number.isNaN(value)) return ''
  const [whole, fraction] = value
    .toLocaleString('en', { useGrouping: false, maximumFractionDigits: 20 })
    .split('.')
  return withCommas(whole) + (fraction ? `.${fraction}` : '')
}

/**
 * Corrects wide digits, and a comma typed as the decimal point: "12," and "12,5". One with more digits after it separates
 * thousands.
 */
const withPoint = (typed: string) => typed.normalize('NFKC').replace(/,(?=\d?$)/, '.')

/** Corrects a typed decimal number: digits, one point, and at most `decimals` digits after it. */
export function decimalText(typed: string, decimals = Infinity) {
  const [whole, ...fractions] = withPoint(typed)
    .replace(/[^\d.]/g, '')
    .split('.')
  return fractions.length ? `${whole}.${fractions.join('').slice(0, decimals)}` : whole
}

/** The number of digits up to which a number is exact. */
const exactDigits = 15

/** Reads what a server writes as a text. What a number can't hold stays one, such as "0012" or an id of 19 digits. */
export const numberIn = (text: unknown) =>
  (/^-?(0|[1-9]\d{0,14})(\.\d+)?$/.test(String(text)) ? Number(text) : text) as number

/** `Number` for ids: one of 19 digits would lose the last ones, and stays a text. */
export const exactNumber = (text: unknown) => (/^\d{16,}$/.test(String(text)) ? text : Number(text)) as number

/** Reads a number while it is being typed. Returns the corrected text with commas, and its value. */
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
