export const withCommas = (digits: string) => digits.replace(/\B(?=(\d{3})+$)/g, ',')

/** 1234.5 becomes "1,234.5", and no number an empty text. */
export function groupDigits(value?: number | null) {
  if (value === undefined || value === null || Number.isNaN(value)) return ''
  const [whole, fraction] = String(value).split('.')
  return withCommas(whole) + (fraction ? `.${fraction}` : '')
}

/**
 * Reads a number while it is being typed: the text to show, without what belongs to no number and with commas,
 * and its value so far.
 */
export function typedNumber(typed: string, decimals: number): { text: string; value: number | null } {
  const digits = typed.replace(decimals ? /[^\d.]/g : /\D/g, '')
  const [, whole, fraction = ''] = /^\.*(\d*)(\.\d*)?/.exec(digits)!
  const kept = fraction.slice(0, decimals + 1)
  return { text: withCommas(whole) + kept, value: whole ? Number(whole + kept) : null }
}
