/** A mainland mobile number: eleven digits, without the country's code. */
export const isBareMobile = (text: unknown) => /^1[3-9]\d{9}$/.test(String(text))

export const withoutCode = (phone: string) => phone.replace(/^(\+86|0086)/, '')

/** The digits of a mobile number that is written as in a phone's contacts: "+86 137-0570-0000". Any other text gives "". */
export function mobileIn(text: string) {
  const number = withoutCode(text.normalize('NFKC').replace(/[\s\p{Cf}-]/gu, ''))
  return isBareMobile(number) ? number : ''
}

/** A mobile number, with or without the country's code. */
export const isMobileNumber = (text: unknown) => isBareMobile(withoutCode(String(text)))

/** A number of another country, with that country's code and divided as people there do it: "+66 81-234 5678". */
export const isForeignNumber = (text: unknown) => /^(\+|00)(?!86)\d[\d\s().-]{5,20}$/.test(String(text))

/** As it is dialled: abroad, with the country's code. Some are stored with it. */
export const dialled = (phone: string, code = '') =>
  !phone || !code || code === '86' || /^(\+|00)/.test(phone) ? phone : `+${code} ${phone}`

const isLandline = (text: unknown) => /^0\d{2,3}-\d{7,8}$/.test(String(text))

export const isPhoneNumber = (text: unknown) => isMobileNumber(text) || isLandline(text)

/** Of somebody from here or abroad. */
export const isAnyNumber = (text: unknown) => isPhoneNumber(text) || isForeignNumber(text)

/** A mobile number without the country's code, or a landline. */
export const isContactPhone = (text: unknown) => isBareMobile(text) || isLandline(text)
