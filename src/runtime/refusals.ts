import { nextTick } from 'vue'
import { closeTopPopup, topPopup } from './popups'
import type { StackPage } from './stack'
import { lastOnPage } from './taps'

/**
 * For a tap that sends something; the answer is for its refusal. Somebody else may have taken that step before, so what
 * follows `onRefusal` loads again. A sheet then closes if the page no longer offers the button that led to it.
 */
export function prepareRefusal(page: StackPage) {
  const sheet = topPopup()
  const opener = lastOnPage()
  const isOffered = () => opener?.isConnected
  const leads = sheet && isOffered()
  const closeLeft = () => leads && !isOffered() && topPopup() === sheet && closeTopPopup()
  return () =>
    void Promise.all([...page.refusalHandlers].map(handle => handle())).then(() => nextTick(closeLeft))
}
