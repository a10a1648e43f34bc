import { xor } from 'es-toolkit'
import { closeTopPopup, hideBelow, inSight, outOfSight, topPopup } from './popups'

/** Elements that take taps without being buttons. A browser turns keys into taps for buttons only. */
const tappable =
  ':is(article, header, li, [role=button], [role=option], [role=checkbox], [role=radio], [role=switch], [role=tab], [role=link]):not(button)'
const groups = '[role=listbox], [role=radiogroup], [role=tablist], .van-picker-column'
const entries = ':is([role=option], [role=radio], [role=tab], .van-picker-column__item):not(:disabled)'
const steps: Record<string, number> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/** Moves with the arrow keys. Radio buttons, tabs and wheels choose what they reach, a list only focuses it. */
function moveInGroup(group: Element, from: HTMLElement, step: number) {
  const all = inSight(entries, group)
  const at =
    from === group ? all.findIndex(entry => entry.matches('[aria-selected=true]')) - step : all.indexOf(from)
  const next = all[Math.max(at + step, 0)]
  if (!next) return
  if (!next.matches('[role=option]')) next.click()
  if (!next.hasAttribute('tabindex')) next.tabIndex = -1
  next.focus({ preventScroll: next.matches('.van-picker-column__item') })
  return true
}

const onTop = () => topPopup() ?? inSight('.page')[0]

/** Simulates a finger. An event without touches lifts it. */
const touch = (target: Element, type: string, ...touches: { clientX: number; clientY: number }[]) =>
  target.dispatchEvent(Object.assign(new Event(type, { bubbles: true, cancelable: true }), { touches }))

/** Turns slides and pictures with the arrow keys. */
function swipe(key: string) {
  const track = inSight('.van-swipe__track', onTop())[0]
  const way = { ArrowRight: [100, 0], ArrowLeft: [0, 100] }[key]
  if (!track || !way) return
  const [from, to] = way.map(clientX => ({ clientX, clientY: 0 }))
  touch(track, 'touchstart', from)
  touch(track, 'touchmove', to)
  touch(track, 'touchend')
  return true
}

const isOnTop = (one: Element | null) => onTop()?.contains(one) && !one?.closest(outOfSight)
const stops = ':is(a, button, input, textarea, [tabindex]):not(:disabled, [tabindex="-1"])'

/** The elements that had the focus, the latest first. */
let focusHistory: HTMLElement[] = []
/** Whether the user works with keys. Only then does the style sheet frame the focused element. */
const usesKeys = () => document.documentElement.hasAttribute('data-keys')
const setUsesKeys = (areUsed: boolean) => document.documentElement.toggleAttribute('data-keys', areUsed)
const closed = '.van-popup:is([style*="display: none"], [class*="-leave-active"])'

/**
 * Moves the focus to the top page or sheet, if it isn't there. An uncovered page gets it back where it was, except in a text
 * box, since that would open the phone's keyboard.
 */
function regainFocus() {
  focusHistory = focusHistory.filter(one => !one.closest(closed)) // a popup that opens again begins anew
  const goesOn = (one: HTMLElement) => isOnTop(one) && (usesKeys() || !one.matches('input, textarea'))
  // After a tap beside a sheet, the page around the sheet has the focus.
  if (isOnTop(document.activeElement) && !document.activeElement!.matches('.page-scroll')) return
  const next = focusHistory.find(goesOn) ?? topPopup() ?? inSight('.page-scroll')[0]
  next?.focus({ preventScroll: true })
}

/** Keeps Tab within the top page or sheet: after the last control comes the first one, and before the first the last. */
function keepTabInside(isBackwards: boolean) {
  const { activeElement } = document
  if (activeElement === onTop() || !isOnTop(activeElement))
    inSight(stops, onTop())
      .at(isBackwards ? -1 : 0)
      ?.focus()
  // The browser leaves an element half hidden at the edge of a scrolling strip.
  document.activeElement?.scrollIntoView?.({ block: 'nearest', inline: 'nearest' })
}

/** Moves the focus whenever a page, sheet, dialog or drawer opens or closes. */
function followPopups() {
  let known: Element[] = []
  new MutationObserver(() => {
    focusHistory = focusHistory.filter(one => one.isConnected) // lets closed pages be freed
    const open = ['page', 'van-popup']
      .flatMap(kind => [...document.getElementsByClassName(kind)])
      .filter(one => !one.matches(`${closed}, .covered`))
    if (!xor(open, known).length) return
    known = open
    regainFocus()
    hideBelow(topPopup())
  }).observe(document, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
}

/** Texts in which Enter goes to the next one. A search and a chat use it for sending. */
const lines = 'input:not([type=search], [type=file], [type=checkbox], [enterkeyhint], [readonly], [disabled])'

/**
 * Goes to the next text of the page or sheet, with the keyboard open. After the last text, the keyboard closes, and a form
 * with a submit button is sent.
 */
function goToNextText(from: HTMLElement) {
  const all = inSight(`${lines}, textarea:not([disabled])`, topPopup() ?? document)
  const next = all[all.indexOf(from) + 1]
  next?.focus()
  if (next) return next.scrollIntoView?.({ block: 'nearest' })
  from.blur()
  from.closest('form')?.querySelector<HTMLElement>('[type=submit]')?.click()
}

/**
 * While an input method composes a word, Enter, Escape and the arrow keys belong to it. Safari shows this only by the key
 * code.
 */
function leaveToInputMethod(event: KeyboardEvent) {
  if (event.isComposing || event.keyCode === 229) event.stopImmediatePropagation()
}

function press(event: KeyboardEvent) {
  const target = event.target as HTMLElement
  const isText = target.matches('input, textarea')
  if (event.key === 'Tab' || !isText) setUsesKeys(true) // keys in a text may come from the phone's own keyboard
  if (!inSight('.page.sending')[0]) regainFocus() // while a sheet is sending, it can't take the focus
  if (event.defaultPrevented) return
  if (event.key === 'Tab') return void setTimeout(keepTabInside, 0, event.shiftKey)
  if (isText) {
    if (event.key !== 'Enter' || !target.matches(lines)) return
    event.preventDefault()
    return goToNextText(target)
  }
  const step = !event.altKey && !event.metaKey && steps[event.key] // with these keys, the arrows go back in the browser
  const group = target.closest(groups)
  if (step) return (group ? moveInGroup(group, target, step) : swipe(event.key)) && event.preventDefault()
  if (!['Enter', ' '].includes(event.key) || !target.matches(tappable)) return
  event.preventDefault()
  target.click()
}

/** Escape closes the top popup only. Vant's dialogs would close as well, and then the sheet below. */
function escape(event: KeyboardEvent) {
  if (event.key !== 'Escape' || !closeTopPopup()) return
  event.preventDefault()
  event.stopPropagation()
}

function rememberFocus(target: HTMLElement | null) {
  if (!target || !isOnTop(target)) return // `keepTabInside` is about to move the focus back
  focusHistory = [target, ...focusHistory.filter(one => one !== target)].slice(0, 20)
}

/**
 * Tab scrolls a row aside to reach its hidden buttons. When the focus leaves them, the row scrolls back, unless a question
 * opens.
 */
function scrollRowBack({ target, relatedTarget: next }: FocusEvent) {
  const row = (target as Element).closest('.van-swipe-cell')
  if (row && !(next as Element | null)?.closest('.van-popup')) row.scrollLeft = 0
}

/** Makes the app usable with a keyboard or a switch: Enter and the space bar tap, and the arrow keys move. */
export function listenToKeys() {
  document.addEventListener('keydown', leaveToInputMethod, true)
  document.addEventListener('keydown', escape, true)
  document.addEventListener('keydown', press)
  document.addEventListener('focusin', ({ target }) => rememberFocus(target as HTMLElement))
  document.addEventListener('focusout', scrollRowBack)
  // On an iPhone, a tapped button doesn't get the focus.
  document.addEventListener('click', ({ target }) => rememberFocus((target as Element).closest(stops)), true)
  document.addEventListener('pointerdown', () => setUsesKeys(false))
  followPopups()
}
