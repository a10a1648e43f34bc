import { asVin } from './asCode'
import { mobileIn } from './phoneNumbers'

/** Hides the middle of the first eleven digits in a row. */
export const maskPhone = (phone?: string | null) => (phone || '').replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')

/** Keeps the first three and the last four characters of any number but a short one. */
export const maskMiddle = (phone = '') =>
  phone.length > 7 ? phone.slice(0, 3) + '*'.repeat(phone.length - 7) + phone.slice(-4) : phone

/** A name's first letters, or with -2 the last two. An emoji or a rare character is one, though a text counts it as two. */
export const lettersOf = (name = '', count = 1) =>
  [...name].slice(...(count < 0 ? [count] : [0, count])).join('')

/** Names that a server has joined with commas, as pages show them. */
export const IntentionCarTypeHandle = (names?: string | null) => (names || '').replaceAll(',', '/')

const digits = '零一二三四五六七八九'

/** As headings count: 一, 十二, 四十七. From 101 on in Arabic digits. */
export const chineseNumeral = (number: number) =>
  number > 100
    ? String(number)
    : [...String(number)]
        .map((digit, place, all) => (+digit ? digits[+digit] + ['', '十', '百'][all.length - 1 - place] : ''))
        .join('')
        .replace(/^一十/, '十')

/** Blanks, and the marks that a copied text brings along unseen. */
const blanks = /[\s\p{Cf}]/gu

/** A text as it reads: "恒远（岚川）" and "恒远(岚川) " are one company. */
export const asRead = (text?: string | null) =>
  (text ?? '').normalize('NFKC').replace(blanks, '').toLowerCase()

/** Whether two names are one. Banks write a company's brackets in one width, and phones in the other. */
export const readAlike = (one?: string, other?: string) => asRead(one) === asRead(other)

/** Some write them between the parts of a number, a plate or a name, and some don't. */
const withoutSigns = (text: string) => text.replace(/[-·•・]/g, '')

const aVin = /^[a-hj-npr-z\d]{17}$/

/** Whether a search for `typed` finds the text, in either case and width, and with or without signs and "+86". */
export function containsText(text?: string | null, typed = '') {
  const read = asRead(text)
  const wanted = asRead(typed)
  const bare = mobileIn(typed) || withoutSigns(wanted)
  const meant = aVin.test(read) ? asVin(bare).toLowerCase() : bare
  return read.includes(wanted) || (Boolean(bare) && withoutSigns(read).includes(meant))
}

/** How long a call or a recording is, or what is left of a time: "02:05", "1:02:05". */
export function formateTime(seconds: number) {
  const parts = [Math.floor(seconds / 60) % 60, Math.floor(seconds % 60)]
  const hours = Math.floor(seconds / 3600)
  return [...(hours ? [hours] : []), ...parts.map(part => String(part).padStart(2, '0'))].join(':')
}
