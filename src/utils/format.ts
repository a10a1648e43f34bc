import { asVin } from './asCode'
import { mobileIn } from './phoneNumbers'

/** Hides the middle of a mobile number: 137****0000. */
export const maskPhone = (phone?: string | null) => (phone || '').replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')

/** Hides all but the first three and the last four characters of a number. Short numbers stay. */
export const maskMiddle = (phone = '') =>
  phone.length > 7 ? phone.slice(0, 3) + '*'.repeat(phone.length - 7) + phone.slice(-4) : phone

/** The first characters of a name, or the last two with -2. An emoji or a rare character counts as one. */
export const lettersOf = (name = '', count = 1) =>
  [...name].slice(...(count < 0 ? [count] : [0, count])).join('')

/** The truck models that a lead is interested in: "A/B" for the server's "A,B". */
export const IntentionCarTypeHandle = (names?: string | null) => (names || '').replaceAll(',', '/')

const digits = '零一二三四五六七八九'

/** A number in Chinese: 一, 十二, 四十七. Numbers above 100 have digits. */
export const chineseNumeral = (number: number) =>
  number > 100
    ? String(number)
    : [...String(number)]
        .map((digit, place, all) => (+digit ? digits[+digit] + ['', '十', '百'][all.length - 1 - place] : ''))
        .join('')
        .replace(/^一十/, '十')

/** Blanks and invisible characters, which copied texts contain. */
const blanks = /[\s\p{Cf}]/gu

/** A text for comparing, so that "恒远（岚川）" and "恒远(岚川) " are the same. */
export const asRead = (text?: string | null) =>
  (text ?? '').normalize('NFKC').replace(blanks, '').toLowerCase()

/** Whether two names are the same, regardless of blanks and the width of characters. */
export const readAlike = (one?: string, other?: string) => asRead(one) === asRead(other)

/** Removes signs that only some users write, such as in a plate or a phone number. */
const withoutSigns = (text: string) => text.replace(/[-·•・]/g, '')

const vinPattern = /^[a-hj-npr-z\d]{17}$/

/** Whether the text contains `typed`, regardless of case, width, signs and "+86". */
export function containsText(text?: string | null, typed = '') {
  const read = asRead(text)
  const wanted = asRead(typed)
  const bare = mobileIn(typed) || withoutSigns(wanted)
  const meant = vinPattern.test(read) ? asVin(bare).toLowerCase() : bare
  return read.includes(wanted) || (Boolean(bare) && withoutSigns(read).includes(meant))
}

/** A duration: "02:05", "1:02:05". */
export function formateTime(seconds: number) {
  const parts = [Math.floor(seconds / 60) % 60, Math.floor(seconds % 60)]
  const hours = Math.floor(seconds / 3600)
  return [...(hours ? [hours] : []), ...parts.map(part => String(part).padStart(2, '0'))].join(':')
}
