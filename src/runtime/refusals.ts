import { nextTick } from 'vue'
import { closeTopPopup, topPopup } from './popups'
import type { StackPage } from './stack'
import { lastOnPage } from './taps'

/**
 * Called before a tap sends something; the returned function follows its refusal. Somebody else may have taken that step before,
 * so `onRefusal` loads again. A sheet then closes if the page no longer offers the button that led to it.
 */
export function prepareRefusal(page: StackPage) {
  const opener = lastOnPage()
  const wasOffered = opener?.isConnected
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
