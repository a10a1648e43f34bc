/** A mainland mobile number: eleven digits, without the country's code. */
export const isBareMobile = (text: unknown) => /^1[3-9]\d{9}$/.test(String(text))

export const withoutCode = (phone: string) => phone.replace(/^(\+86|0086)/, '')

/** The digits of a mobile number that is written as in a phone's contacts: "+86 137-0570-0000". Any other text gives "". */
export function mobileIn(text: string) {
  const number = withoutCode(text.replace(/[^\p{L}\d+.,]/gu, ''))
  return isBareMobile(number) ? number : ''
}

/** A mobile number, with or without the country's code. */
export const isMobileNumber = (text: unknown) => isBareMobile(withoutCode(String(text)))

/** The first number: an extension or a second one may follow. */
const firstIn = (text: string) => text.match(/^\+?[\d\s().\p{Pd}−]*/u)![0]

/** A number of another country, with that country's code and divided as people there do it: "+66 81-234 5678". */
export const isForeignNumber = (text: unknown) => /^(\+|00)(?!86)\d.{5,20}$/.test(firstIn(String(text)))

/** In Italy, Ivory Coast, Burkina Faso, Benin and Congo the first 0 belongs to the number. */
const withZero = ['39', '225', '226', '229', '242']

const lengthOf = (phone: string) => firstIn(phone).replace(/\D/g, '').length

/**
 * Without what only calls within the country begin with: a 0, in Russia and Kazakhstan an 8, in Belarus both. Rarer
 * beginnings, such as Hungary's 06, are left out on purpose, as each would need a rule: with its code a number needs none.
 */
function fromAbroad(phone: string, code: string) {
  if (['7', '375'].includes(code) && lengthOf(phone) === 11) phone = phone.replace(/^8[^\d(]*/, '')
  return withZero.includes(code) ? phone : phone.replace(/^(\(?)0/, '$1')
}

/** As it is dialled: abroad, with the country's code. Some are stored with it, and tables drop its plus. */
export function dialled(phone: string, code = '') {
  if (!phone || !code || code === '86' || /^(\+|00)/.test(phone)) return phone
  const length = lengthOf(phone)
  const hasCode = phone.startsWith(code) && length > 10 && length < 16
  return hasCode ? `+${phone}` : `+${code} ${fromAbroad(phone, code)}`
}

const isLandline = (text: unknown) => /^0\d{2,3}-\d{7,8}$/.test(String(text))

export const isPhoneNumber = (text: unknown) => isMobileNumber(text) || isLandline(text)

/** Of somebody from here or abroad. */
export const isAnyNumber = (text: unknown) => isPhoneNumber(text) || isForeignNumber(text)

/** A mobile number without the country's code, or a landline. */
export const isContactPhone = (text: unknown) => isBareMobile(text) || isLandline(text)
