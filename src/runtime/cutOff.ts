import { toast } from './feedback'
import { say } from './say'

/**
 * A box for so many letters keeps only those of a pasted text. Whoever pastes a long one doesn't see its end, and would
 * send half of it.
 */
function tell({ data, cancelable, defaultPrevented, target: box }: InputEvent) {
  const takesText = box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement
  // Text that a keyboard is still composing gets shorter, and a number that was tidied on its way in is whole.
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

/** After those who tidy what is pasted. */
export const tellWhatIsCutOff = () => addEventListener('beforeinput', tell)
