import { say } from './say'

export const outOfSight = '.covered, [inert], [style*="display: none"], [class*="-leave-active"]'

export const inSight = (selector: string, within: ParentNode = document) =>
  [...within.querySelectorAll<HTMLElement>(selector)].filter(element => !element.closest(outOfSight))

/** What lies outside the pages lies over them. */
const height = (popup: HTMLElement) => Number(popup.style.zIndex) + (popup.closest('.page') ? 0 : 1e6)

/** What the user would tap to be rid of it: the shade around it, its cross or "取消", or its only button. */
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

/** The sheet, dialog or drawer that the user is at, if any. */
export const topPopup = () =>
  inSight('.van-popup')
    .toSorted((one, other) => height(one) - height(other))
    .at(-1)

/**
 * The back key's first task, and whether it had one. Every sheet, dialog and drawer is a Vant popup, so none has
 * to announce itself. One of the class `must-answer`, or without a way out, stays, and so does its page.
 */
export function closeTopPopup() {
  const popup = topPopup()
  if (popup && !popup.matches('.must-answer')) wayOut(popup)?.click()
  return Boolean(popup)
}

export const isClosed = (popup: Element) =>
  !popup.isConnected || popup.matches('[style*="display: none"], [class*="-leave-active"]')

/** Resolves once its user has closed it, in whichever way. */
export const untilClosed = (popup: Element) =>
  new Promise<void>(resolve => {
    const observer = new MutationObserver(() => {
      if (!isClosed(popup)) return
      observer.disconnect()
      resolve()
    })
    observer.observe(document, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
  })

/** What only eyes see. Stories look with eyes, and turn it off. */
export const forReaders = { hidesBelow: true }
let hidden: Element[] = []

/** A screen reader would go on from a popup to what lies below it. What is announced, such as a toast, it still hears. */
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

/** For the `overlay-props` of a popup whose shade is a way out for screen readers too. */
export const namedShade: object = {
  get 'aria-label'() {
    return say('关闭', 'Close')
  },
}
