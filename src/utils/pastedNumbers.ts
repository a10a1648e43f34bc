import { mobileIn } from './phoneNumbers'

/**
 * Mobile numbers are pasted as contacts and chats write them. With its blanks, a number would be cut off by a box for
 * eleven characters, refused by a check, and found by no search.
 */
function tidy(event: InputEvent) {
  const { data, target } = event
  const number = mobileIn(data ?? '')
  if (!number || number === data) return
  if (!(target instanceof HTMLInputElement) || target.type === 'password') return
  event.preventDefault()
  target.setRangeText(number, target.selectionStart!, target.selectionEnd!, 'end')
  target.dispatchEvent(new InputEvent('input', { bubbles: true }))
}

export const tidyPastedNumbers = () => addEventListener('beforeinput', tidy, true)
