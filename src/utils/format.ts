/** Hides the middle of the first eleven digits in a row. */
export const maskPhone = (phone?: string | null) => (phone || '').replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')

/** Keeps the first three and the last four characters of any number but a short one. */
export const maskMiddle = (phone = '') =>
  phone.length > 7 ? phone.slice(0, 3) + '*'.repeat(phone.length - 7) + phone.slice(-4) : phone

const digits = '零一二三四五六七八九'

/** As headings count: 一, 十二, 四十七. From 101 on in Arabic digits. */
export const chineseNumeral = (number: number) =>
  number > 100
    ? String(number)
    : [...String(number)]
        .map((digit, place, all) => (+digit ? digits[+digit] + ['', '十', '百'][all.length - 1 - place] : ''))
        .join('')
        .replace(/^一十/, '十')

/** A tax number, an identity number or a VIN as whoever looks it up knows it. */
export const asCode = (typed: unknown) => String(typed).replace(/\s/g, '').toUpperCase()

/** A text as it reads: "恒远（岚川）" and "恒远(岚川) " are one company. */
export const asRead = (text: string) => text.normalize('NFKC').replace(/\s/g, '').toLowerCase()

/** Whether two names are one. Banks write a company's brackets in one width, and phones in the other. */
export const readAlike = (one = '', other = '') => asRead(one) === asRead(other)

/** Whether a search for `typed` finds the text, with brackets of either width and in either case. */
export const containsText = (text = '', typed = '') => asRead(text).includes(asRead(typed))
