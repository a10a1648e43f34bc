/** A mainland mobile number: eleven digits, without the country's code. */
export const isBareMobile = (text: unknown) => /^1[3-9]\d{9}$/.test(String(text))

export const withoutCode = (phone: string) => phone.replace(/^(\+86|0086)/, '')

/** The eleven digits of a mobile number in any notation, such as "+86 137-0570-0000", or "". */
export function mobileIn(text: string) {
  const number = withoutCode(text.normalize('NFKC').replace(/[\s\p{Cf}-]/gu, ''))
  return isBareMobile(number) ? number : ''
}

/** A mobile number, with or without the country's code. */
export const isMobileNumber = (text: unknown) => isBareMobile(withoutCode(String(text)))

/** A number with another country's code, in any notation: "+66 81-234 5678". */
export const isForeignNumber = (text: unknown) => /^(\+|00)(?!86)\d[\d\s().-]{5,20}$/.test(String(text))

/** Their numbers keep a leading 0 abroad: Italy, Ivory Coast and Congo. */
const codesBeforeZero = ['39', '225', '242']

/**
 * The number to dial, with the code of a foreign country in place of a leading 0. A long number that begins with the code
 * has it already, though without its "+".
 */
export function dialled(phone: string, code = '') {
  if (!phone || !code || code === '86' || /^(\+|00)/.test(phone)) return phone
  const hasCode = phone.startsWith(code) && phone.replace(/\D/g, '').length >= 11
  const number = hasCode ? phone.slice(code.length).replace(/^[\s-]+/, '') : phone
  return `+${code} ${codesBeforeZero.includes(code) ? number : number.replace(/^(\(?)0/, '$1')}`
}

const isLandline = (text: unknown) => /^0\d{2,3}-\d{7,8}$/.test(String(text))

export const isPhoneNumber = (text: unknown) => isMobileNumber(text) || isLandline(text)

/** A valid number of any country. */
export const isAnyNumber = (text: unknown) => isPhoneNumber(text) || isForeignNumber(text)

/** A mobile number without the country's code, or a landline. */
export const isContactPhone = (text: unknown) => isBareMobile(text) || isLandline(text)
