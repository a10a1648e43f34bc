import { mobileIn } from './phoneNumbers'

/** The keyboards for numbers offer commas and blanks, too. What is no whole number or negative is the page's to tell. */
const tidied = (typed: string, input: HTMLInputElement) =>
  mobileIn(typed) ||
  (input.matches('[inputmode=numeric], [inputmode=decimal]') ? typed.replace(/[^\d.-]/g, '') : typed)

/**
 * Mobile numbers are pasted as contacts and chats write them. With its blanks, a number would be cut off by a box for
 * eleven characters, refused by a check, and found by no search. So would a sum with its commas.
 */
function tidy(event: InputEvent) {
  const { data, target: input } = event
  const isOpen = event.cancelable && !event.defaultPrevented // nobody has put the text in already
  if (!data || !isOpen || !(input instanceof HTMLInputElement) || input.type === 'password') return
  const text = tidied(data, input)
  if (text === data) return
  event.preventDefault()
  if (!text) return
  input.setRangeText(text, input.selectionStart!, input.selectionEnd!, 'end')
  input.dispatchEvent(new InputEvent('input', { bubbles: true }))
}

export const tidyNumbers = () => addEventListener('beforeinput', tidy, true)
