import { toast } from './feedback'
import { say } from './say'

/** Tells the user when a pasted text is longer than its box allows, since he wouldn't see that the end is missing. */
function warn({ data, cancelable, defaultPrevented, target: box }: InputEvent) {
  const takesText = box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement
  // An input method's text isn't final yet, and a pasted number that another listener has corrected fits.
  if (!takesText || box.maxLength < 0 || !data || !cancelable || defaultPrevented) return
  const { maxLength, value, selectionStart, selectionEnd } = box
  const room = maxLength - value.length + selectionEnd! - selectionStart!
  const text = data.trimEnd()
  if (text.length > 1 && text.length > room)
    toast(
      say(`最多${maxLength}字，超出的部分未粘贴`, `Only ${maxLength} characters fit. The rest was left out.`),
      {
        duration: 3000,
      },
    )
}

/** Listens last, so that listeners which correct a pasted text come first. */
export const warnOfCutPastes = () => addEventListener('beforeinput', warn)
