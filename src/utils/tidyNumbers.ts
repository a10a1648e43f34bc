import { asCode } from './asCode'
import { mobileIn } from './phoneNumbers'

/** A landline number needs its hyphen, which the iPhone's keypad lacks. */
const landline = /^(010|02\d|0[3-9]\d\d)[ -]?(\d{3,4}) ?(\d{4})$/

/** Removes wide and invisible characters, which come from Chinese keyboards and address books. */
const plain = (text: string) => text.normalize('NFKC').replace(/\p{Cf}/gu, '')

/** How to correct a text in each kind of text box, which a selector names. */
const corrections: [boxes: string, correct: (text: string) => string][] = [
  ['[autocapitalize=characters]', asCode],
  ['[inputmode=email]', text => plain(text).trim()],
  ['[type=tel], [inputmode=tel]', text => mobileIn(text) || plain(text).replace(landline, '$1-$2$3')],
  ['[inputmode=numeric], [inputmode=decimal]', text => mobileIn(text) || plain(text).replace(/\s/g, '')],
]
const correctedFor = (input: HTMLInputElement, text: string) =>
  corrections.find(([boxes]) => input.matches(boxes))?.[1](text) ?? text

const reportInput = (input: HTMLInputElement) =>
  input.dispatchEvent(new InputEvent('input', { bubbles: true }))

/** Corrects a pasted number first, so that `maxlength` doesn't cut it off because of blanks. */
function correctPasted(event: InputEvent) {
  const { target: input, data } = event
  if (!(input instanceof HTMLInputElement) || !event.cancelable || !data) return
  const text = correctedFor(input, data)
  if (text === data) return
  event.preventDefault()
  const { value, maxLength, selectionStart: start, selectionEnd: end } = input
  const room = maxLength < 0 ? Infinity : maxLength - value.length + end! - start!
  input.setRangeText(text.slice(0, room), start!, end!, 'end')
  reportInput(input)
}

/** Corrects a text that was typed, or filled in by the phone. */
function correctTyped({ target: input }: Event) {
  if (!(input instanceof HTMLInputElement)) return
  const text = correctedFor(input, input.value)
  if (text === input.value) return
  input.value = text
  reportInput(input)
}

/**
 * Corrects the notation of numbers and codes in all text boxes: no blanks, hyphens, "+86" or wide characters. Returns a
 * function that ends this.
 */
export function tidyNumbers() {
  addEventListener('beforeinput', correctPasted, true)
  addEventListener('change', correctTyped, true)
  return () => {
    removeEventListener('beforeinput', correctPasted, true)
    removeEventListener('change', correctTyped, true)
  }
}
