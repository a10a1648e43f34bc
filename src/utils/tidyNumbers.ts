import { asCode } from './asCode'
import { mobileIn } from './phoneNumbers'

/** It needs its hyphen, which the iPhone's keypad for numbers lacks. */
const landline = /^(010|02\d|0[3-9]\d\d)[ -]?(\d{3,4}) ?(\d{4})$/

/** Chinese keyboards have wide signs, and contacts put marks around a number that nobody sees. */
const plain = (text: string) => text.normalize('NFKC').replace(/\p{Cf}/gu, '')

/** What a text means in each kind of box. */
const meanings: [boxes: string, meaning: (text: string) => string][] = [
  ['[autocapitalize=characters]', asCode],
  ['[inputmode=email]', text => plain(text).trim()],
  ['[type=tel], [inputmode=tel]', text => mobileIn(text) || plain(text).replace(landline, '$1-$2$3')],
  ['[inputmode=numeric], [inputmode=decimal]', text => mobileIn(text) || plain(text).replace(/\s/g, '')],
]
const meantFor = (input: HTMLInputElement, text: string) =>
  meanings.find(([boxes]) => input.matches(boxes))?.[1](text) ?? text

const tell = (input: HTMLInputElement) => input.dispatchEvent(new InputEvent('input', { bubbles: true }))

/** Contacts and chats write numbers with blanks, with which their box would cut off the end. */
function tidyPasted(event: InputEvent) {
  const { target: input, data } = event
  if (!(input instanceof HTMLInputElement) || !event.cancelable || !data) return
  const text = meantFor(input, data)
  if (text === data) return
  event.preventDefault()
  const { value, maxLength, selectionStart: start, selectionEnd: end } = input
  const room = maxLength < 0 ? Infinity : maxLength - value.length + end! - start!
  input.setRangeText(text.slice(0, room), start!, end!, 'end')
  tell(input)
}

/** What was typed key by key, or filled in by the phone. */
function tidyLeft({ target: input }: Event) {
  if (!(input instanceof HTMLInputElement)) return
  const text = meantFor(input, input.value)
  if (text === input.value) return
  input.value = text
  tell(input)
}

/**
 * Numbers and codes are the same however they are written: without blanks, hyphens, "+86" and wide signs. Answers with the
 * function that ends it.
 */
export function tidyNumbers() {
  addEventListener('beforeinput', tidyPasted, true)
  addEventListener('change', tidyLeft, true)
  return () => {
    removeEventListener('beforeinput', tidyPasted, true)
    removeEventListener('change', tidyLeft, true)
  }
}
