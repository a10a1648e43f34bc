import { topPage, type StackPage } from './stack'

const typedInto = new WeakSet<StackPage>()
document.addEventListener('input', () => topPage.value && noteTyped(topPage.value), true)

/** Whether the user has entered something into the page since that was last sent. */
export const hasTyped = (page: StackPage) => typedInto.has(page)
export const noteTyped = (page: StackPage) => void typedInto.add(page)
export const noteSent = (page: StackPage) => void typedInto.delete(page)
