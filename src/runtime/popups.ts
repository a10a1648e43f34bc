import { nextTick } from 'vue'
import { say } from './say'

export const outOfSight = '.covered, [inert], [style*="display: none"], [class*="-leave-active"]'

export const inSight = (selector: string, within: ParentNode = document) =>
  [...within.querySelectorAll<HTMLElement>(selector)].filter(element => !element.closest(outOfSight))

/** Popups outside the pages lie above those within. */
const height = (popup: HTMLElement) => Number(popup.style.zIndex) + (popup.closest('.page') ? 0 : 1e6)

/** The element that closes the popup when tapped: the shade around it, its cross or "取消", or its only button. */
function wayOut(popup: HTMLElement) {
  const shade = (kind: string) =>
    inSight(`.van-overlay${kind}`).find(({ style }) => style.zIndex === popup.style.zIndex)
  const buttons = inSight('button', popup)
  return (
    shade('[role=button]') ??
    inSight('.way-out, .van-dialog__cancel', popup)[0] ??
    shade('.backdrop') ??
    (buttons.length === 1 ? buttons[0] : undefined)
  )
}

/** The visible sheet, dialog or drawer on top, if any. */
export const topPopup = () =>
  inSight('.van-popup')
    .toSorted((one, other) => height(one) - height(other))
    .at(-1)

/**
 * Closes the top sheet, dialog or drawer for the back key. Returns whether there was one, also if it stays open: with the
 * class `must-answer`, or without a button to close it.
 */
export function closeTopPopup() {
  const popup = topPopup()
  if (popup && !popup.matches('.must-answer')) wayOut(popup)?.click()
  return Boolean(popup)
}

/** Closes all sheets and dialogs. */
export async function closePopups() {
  for (const _ of inSight('.van-popup')) {
    closeTopPopup()
    await nextTick()
  }
}

/** Turned off in browser tests, which also look below a popup. */
export const forReaders = { hidesBelow: true }
let hidden: Element[] = []

/** Hides what lies below the popup from screen readers. They still hear announcements, such as a toast. */
export function hideBelow(popup?: Element) {
  for (const one of hidden) one.removeAttribute('aria-hidden')
  hidden = []
  if (!forReaders.hidesBelow) return
  for (let part = popup; part?.parentElement && part !== document.body; part = part.parentElement)
    hidden.push(...part.parentElement.children)
  const stays = '[aria-hidden], [role=status], .van-overlay'
  hidden = hidden.filter(one => !one.contains(popup!) && !one.matches(stays))
  for (const one of hidden) one.setAttribute('aria-hidden', 'true')
}

/** The `overlay-props` of a popup that closes by a tap beside it, so that screen readers name the shade. */
export const namedShade: object = {
  get 'aria-label'() {
    return say('关闭', 'Close')
  },
}
