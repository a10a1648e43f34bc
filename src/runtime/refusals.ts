import { nextTick } from 'vue'
import { closeTopPopup, topPopup } from './popups'
import { topPage, type StackPage } from './stack'
import { isSending } from './submissions'
import { lastOnPage } from './taps'

/** The button that a load has taken from under its sheet. */
let takenAway: Element | undefined

/**
 * For a load, before what it has brought is drawn: a colleague's step may take away the button that has led to an open
 * sheet, such as during a phone call. What vanishes otherwise is the user's own doing, in the sheet or by sending it.
 */
export async function noteLoaded() {
  const opener = lastOnPage()
  if (!opener?.isConnected || !topPopup() || isSending(topPage.value!)) return
  await nextTick()
  if (!opener.isConnected) takenAway = opener
}

/**
 * For a tap that sends something; the answer is for its refusal. Somebody else may have taken that step before, so what
 * follows `onRefusal` loads again. A sheet then closes if the page no longer offers the button that led to it.
 */
export function prepareRefusal(page: StackPage) {
  const opener = lastOnPage()
  const wasOffered = opener && (opener.isConnected || opener === takenAway)
  // Also those that take no taps just now, since they wait for this very answer.
  const popups = [...document.querySelectorAll<HTMLElement>('.van-popup')].filter(
    ({ style }) => style.display !== 'none',
  )
  /** Also the sheet below a question. */
  async function closeLeft() {
    const isGone = wasOffered && !opener.isConnected
    if (!isGone || opener !== lastOnPage()) return // meanwhile the user may have opened it again, for something else
    for (let left = popups.length; left && popups.includes(topPopup()!); left--) {
      closeTopPopup()
      await nextTick()
    }
  }
  return (refusal: unknown) =>
    void Promise.all([...page.refusalHandlers].map(handle => handle(refusal))).then(() => nextTick(closeLeft))
}
