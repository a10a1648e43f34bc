import { nextTick } from 'vue'
import { closeTopPopup, topPopup } from './popups'
import type { StackPage } from './stack'
import { lastOnPage } from './taps'

/**
 * Call this before a tap sends something. The returned function handles a refusal: `onRefusal` loads the page again, and if
 * it no longer offers the button that opened the current sheet, the sheet closes.
 */
export function prepareRefusal(page: StackPage) {
  const opener = lastOnPage()
  const wasOffered = opener?.isConnected
  // The open popups, also those that are locked while sending.
  const popups = [...document.querySelectorAll<HTMLElement>('.van-popup')].filter(
    ({ style }) => style.display !== 'none',
  )
  /** Closes these popups, if their button has gone. */
  async function closePopups() {
    const isGone = wasOffered && !opener.isConnected
    if (!isGone || opener !== lastOnPage()) return // the user may have opened another sheet meanwhile
    for (let left = popups.length; left && popups.includes(topPopup()!); left--) {
      closeTopPopup()
      await nextTick()
    }
  }
  return (refusal: unknown) =>
    void Promise.all([...page.refusalHandlers].map(handle => handle(refusal))).then(() =>
      nextTick(closePopups),
    )
}
