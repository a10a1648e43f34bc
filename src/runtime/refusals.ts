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
  function closeLeft() {
    const sheet = topPopup()
    const isGone = wasOffered && !opener!.isConnected
    // Meanwhile the user may have opened it again, for something else.
    if (isGone && opener === lastOnPage() && sheet && popups.includes(sheet)) closeTopPopup()
  }
  return () =>
    void Promise.all([...page.refusalHandlers].map(handle => handle())).then(() => nextTick(closeLeft))
}
