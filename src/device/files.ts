import { modal, toast } from '@/runtime/feedback'
import { say } from '@/runtime/say'
import { isSecondTap } from '@/runtime/taps'

interface FileChoice {
  /** Kinds and endings, as in an `accept` attribute: `image/*,.pdf`. */
  accept?: string
  limit?: number
  /** Opens the camera instead, where there is one. */
  capture?: boolean
}

/** Many phones let one choose more than was asked for. */
export function firstOf<Chosen>(chosen: Chosen[], limit: number) {
  if (chosen.length > limit)
    toast(say(`一次最多选择${limit}个文件`, `You can choose ${limit} at most`), { duration: 3000 })
  return chosen.slice(0, limit)
}

/** The web view's own chooser, on phones too. Answers with no files when the user cancels. */
export async function chooseFiles({ accept = '', limit = 1, capture = false }: FileChoice): Promise<File[]> {
  if (isSecondTap()) return []
  // The chooser opens only soon after a tap, so whoever has waited for a position first taps once more.
  const tappedLately = navigator.userActivation?.isActive !== false
  if (
    !tappedLately &&
    !(await modal({ content: say('请选择文件', 'Please choose a file'), confirmText: say('选择', 'Choose') }))
  )
    return []

  const input = document.createElement('input')
  Object.assign(input, { type: 'file', accept, multiple: limit > 1, hidden: true })
  if (capture) input.setAttribute('capture', 'environment')
  document.body.append(input) // some browsers forget one that is nowhere
  try {
    return await new Promise(resolve => {
      input.addEventListener('change', () => resolve(firstOf([...(input.files ?? [])], limit)))
      input.addEventListener('cancel', () => resolve([]))
      // Phones that are too old for this don't tell. But nobody can touch the page before the chooser has gone.
      if (!('fromAsync' in Array))
        addEventListener('pointerdown', () => resolve([]), { once: true, capture: true })
      input.click()
    })
  } finally {
    input.remove()
  }
}
