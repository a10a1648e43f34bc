import { asCode } from './asCode'
import { mobileIn } from './phoneNumbers'

/**
 * Without blanks, units such as "Rs.", and the commas that divide thousands, in India "12,34,567", which none does behind
 * a 0. Any other mark may be meant as a decimal point, as "12,5" is in many countries: without it the number would be ten
 * times as large, so that is the page's to tell.
 */
const plainNumber = (typed: string) =>
  typed.replace(/^0,/, '0.').replace(/\p{L}\.|[^\d\p{P}]|,(?=(\d\d,)*\d{3}(?!\d))/gu, '')

/** In a whole number, as it is pasted or left, a comma before other than three digits is its point. */
const decimalComma = /,(?=(\d{1,2}|\d{4,})\D*$)/
/**
 * Where points divide thousands, as in "1.234,50" and "1.200.000", a comma is the decimal point. A single point always is
 * one, on purpose: nothing tells whether "1.200" means more.
 */
const withPoint = (typed: string) =>
  /\d\.\d{3}[.,]\d/.test(typed)
    ? typed.replaceAll('.', '').replace(',', '.')
    : typed.replace(decimalComma, '.')

/** Phones in Arabic or Persian have digits of their own, Chinese keyboards wide signs, and documents long hyphens. */
const usualDigits = (typed: string) =>
  typed
    .replace(/[٠-٩۰-۹]/g, digit => String(digit.charCodeAt(0) % 16))
    .replace(/[！-～]/g, wide => wide.normalize('NFKC'))
    .replace('٫', '.')
    .replace(/[‐-―−]/g, '-')
const digitBoxes = '[type=tel], [inputmode=numeric], [inputmode=decimal], [inputmode=tel]'
const codeBoxes = '[autocapitalize=characters]'

/** Contacts, chats and tables copy them along with a text. Emoji and Persian need the joiners, which aren't among these. */
const unseenMarks = /[\xad\u200b\u200e\u200f\u202a-\u202e\u2060-\u206f\ufeff]/g

/** The text that is meant for this box. */
function meantFor(input: HTMLInputElement, typed: string) {
  if (input.matches(codeBoxes)) return asCode(typed)
  const text = typed.replace(unseenMarks, '')
  if (input.matches('[inputmode=email]')) return text.normalize('NFKC').replace(/\s/g, '')
  if (!input.matches(digitBoxes)) return text
  const digits = usualDigits(text)
  if (!input.matches('[inputmode=tel]')) return digits
  return digits.replace(/^86(?=(\D*\d){10,11}$)/, '+86').replace(/^\((\+\d+)\)/, '$1')
}

/**
 * Mobile numbers are pasted as contacts and chats write them. With its blanks, a number would be cut off by a box for
 * eleven characters, refused by a check, and found by no search. So would a plate, a VIN, or a sum with its commas, which
 * the keyboards for numbers offer too.
 */
function tidy(event: InputEvent) {
  const { target: input } = event
  const isOpen = event.cancelable && !event.defaultPrevented // nobody has put the text in already
  if (!event.data || !isOpen || !(input instanceof HTMLInputElement) || input.type === 'password') return
  const data = meantFor(input, event.data)
  const { value, maxLength, selectionStart, selectionEnd } = input
  const isNumber = input.matches('[inputmode=numeric], [inputmode=decimal]')
  // What a comma means shows only with the digits around it.
  const start = isNumber ? 0 : selectionStart!
  const before = value.slice(start, selectionStart!)
  const typed = before + data
  const text = mobileIn(typed) || (isNumber ? plainNumber(before + withPoint(data)) : typed)
  if (text === before + event.data) return
  event.preventDefault()
  if (text === before) return
  const room = maxLength < 0 ? Infinity : maxLength - value.length + selectionEnd! - start
  input.setRangeText(text.slice(0, room), start, selectionEnd!, 'end')
  input.dispatchEvent(new InputEvent('input', { bubbles: true }))
}

/** An input method can't be stopped, and its page hears of the word next. The cursor stays behind it. */
function tidyWord({ target: input }: Event) {
  if (!(input instanceof HTMLInputElement && input.matches(digitBoxes))) return
  const { value, selectionEnd } = input
  const text = usualDigits(value)
  if (text === value) return
  input.value = text
  input.setSelectionRange(selectionEnd, selectionEnd)
}

/**
 * Of the mainland, with the code of a city: "0571 88001234", "(0571)8800-1234" and on business cards "+86 (0)571 88001234".
 * 400 and 800 are no city's.
 */
const landline =
  /^(?:(?:\+|00)86[ -]?\(?0?\)?[ -]?|\(?0)(?![48]00)(10|2\d|[3-9]\d\d)\)?[ -]*(\d{3,4})[ -]?(\d{4})$/

/** Signs that phones' keypads lack: in many countries the decimal point, and everywhere the hyphen that a landline needs. */
const withSigns: Record<string, (typed: string) => string> = {
  decimal: withPoint,
  tel: typed => typed.replace(landline, '0$1-$2$3'),
}

/** A mobile number that was typed key by key or filled in by the phone is left as a pasted one. */
function tidyLeft({ target: input }: Event) {
  if (!(input instanceof HTMLInputElement) || input.type === 'password') return
  const left = meantFor(input, input.value)
  const text = mobileIn(left) || (withSigns[input.getAttribute('inputmode') ?? '']?.(left) ?? left)
  if (text === input.value) return
  input.value = text
  input.dispatchEvent(new InputEvent('input', { bubbles: true }))
}

export function tidyNumbers() {
  addEventListener('beforeinput', tidy, true)
  addEventListener('compositionend', tidyWord, true)
  addEventListener('change', tidyLeft, true)
}
