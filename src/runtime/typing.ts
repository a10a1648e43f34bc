import { topPage, type StackPage } from './stack'

const typedInto = new WeakSet<StackPage>()
/** By page, what its user has written into each box for longer texts. */
const texts = new WeakMap<StackPage, Map<EventTarget, string>>()

document.addEventListener(
  'input',
  ({ target }) => {
    const page = topPage.value
    if (!page) return
    noteTyped(page)
    if (target instanceof HTMLTextAreaElement)
      texts.set(page, new Map(texts.get(page)).set(target, target.value))
  },
  true,
)

/** Whether the user has written this on the page, as it stands. Names, codes and choices are no texts. */
export const isWritten = (value: unknown): value is string =>
  [...(texts.get(topPage.value!)?.values() ?? [])].includes(value as string)

/** Whether the user has entered something into the page since that was last sent. */
export const hasTyped = (page: StackPage) => typedInto.has(page)
export const noteTyped = (page: StackPage) => void typedInto.add(page)
export const noteSent = (page: StackPage) => void typedInto.delete(page)
