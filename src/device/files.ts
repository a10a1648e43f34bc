import { modal, toast } from '@/runtime/feedback'
import { say } from '@/runtime/say'

interface FileChoice {
  /** Types and endings, as in an `accept` attribute: `image/*,.pdf`. */
  accept?: string
  limit?: number
  /** Opens the camera in place of the file chooser, if there is one. */
  capture?: boolean
}

/** Returns the first files, up to the limit, which many phones ignore. */
export function firstOf<Chosen>(chosen: Chosen[], limit: number) {
  if (chosen.length > limit)
    toast(say(`一次最多选择${limit}个文件`, `You can choose ${limit} at most`), { duration: 3000 })
  return chosen.slice(0, limit)
}

/** Opens the web view's file chooser. Returns no files if the user cancels. */
export async function chooseFiles({ accept = '', limit = 1, capture = false }: FileChoice): Promise<File[]> {
  // The chooser opens only shortly after a tap, so the user has to tap again after waiting for a position.
  const tappedLately = navigator.userActivation?.isActive !== false
  if (
    !tappedLately &&
    !(await modal({ content: say('请选择文件', 'Please choose a file'), confirmText: say('选择', 'Choose') }))
  )
    return []

  const input = document.createElement('input')
  Object.assign(input, { type: 'file', accept, multiple: limit > 1, hidden: true })
  if (capture) input.setAttribute('capture', 'environment')
  document.body.append(input) // some browsers need the input in the document
  try {
    return await new Promise(resolve => {
      input.addEventListener('change', () => resolve(firstOf([...(input.files ?? [])], limit)))
      input.addEventListener('cancel', () => resolve([]))
      // Older phones have no `cancel` event. The next touch of the page shows that the chooser has closed.
      if (!('fromAsync' in Array))
        addEventListener('pointerdown', () => resolve([]), { once: true, capture: true })
      input.click()
    })
  } finally {
    input.remove()
  }
}
