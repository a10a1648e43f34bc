import { nextTick } from 'vue'
import { closeTopPopup, topPopup } from './popups'
import type { StackPage } from './stack'
import { lastOnPage } from './taps'

/**
 * For a tap that sends something; the answer is for its refusal. Somebody else may have taken that step before, so what
 * follows `onRefusal` loads again. A sheet then closes if the page no longer offers the button that led to it.
 */
export function prepareRefusal(page: StackPage) {
  const opener = lastOnPage()
  const wasOffered = opener?.isConnected
  // Also what waits for this very answer, and so takes no taps.
  const popups = [...document.querySelectorAll<HTMLElement>('.van-popup')].filter(
    ({ style }) => style.display !== 'none',
  )
  /** Also the sheet below a question. */
  async function closeLeft() {
    const isGone = wasOffered && !opener!.isConnected
    if (!isGone || opener !== lastOnPage()) return // meanwhile the user may have opened it again, for something else
    for (let left = popups.length; left && popups.includes(topPopup()!); left--) {
      closeTopPopup()
      await nextTick()
    }
  }
  return () =>
    void Promise.all([...page.refusalHandlers].map(handle => handle())).then(() => nextTick(closeLeft))
}
