import { xor } from 'es-toolkit'
import { closeTopPopup, hideBelow, inSight, outOfSight, topPopup } from './popups'

/** What isn't a button, and yet takes a tap. Buttons hear these keys by themselves. */
const tappable =
  ':is(article, header, li, [role=button], [role=option], [role=checkbox], [role=radio], [role=switch], [role=tab], [role=link]):not(button)'
const groups = '[role=listbox], [role=radiogroup], [role=tablist], .van-picker-column'
const entries = ':is([role=option], [role=radio], [role=tab], .van-picker-column__item):not(:disabled)'
const steps: Record<string, number> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/** Arrows choose among radios, tabs and on a wheel, as they turn it. In a list they only go to the entry. */
function goOn(group: Element, from: HTMLElement, step: number) {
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

/** Tells what only hears fingers of one, or that it has gone. */
const touch = (target: Element, type: string, ...touches: { clientX: number; clientY: number }[]) =>
  target.dispatchEvent(Object.assign(new Event(type, { bubbles: true, cancelable: true }), { touches }))

/** Slides and pictures that a finger draws along. */
function turn(key: string) {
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

/** Where the focus has been, the latest first. */
let trail: HTMLElement[] = []
/** The style sheet frames the focus only then. Not every browser knows whether a key or a tap has given it back. */
const usesKeys = () => document.documentElement.hasAttribute('data-keys')
const noteKeys = (areUsed: boolean) => document.documentElement.toggleAttribute('data-keys', areUsed)
const closed = '.van-popup:is([style*="display: none"], [class*="-leave-active"])'

/**
 * Keys are for what lies on top, and a screen reader reads it. What a sheet or a page had covered goes on where it had
 * the focus, but for a text under a finger: the phone's keyboard would come up.
 */
function regainFocus() {
  trail = trail.filter(one => !one.closest(closed)) // what opens again begins anew
  const goesOn = (one: HTMLElement) => isOnTop(one) && (usesKeys() || !one.matches('input, textarea'))
  // A tap beside a sheet gives it to the page around that.
  if (isOnTop(document.activeElement) && !document.activeElement!.matches('.page-scroll')) return
  const next = trail.find(goesOn) ?? topPopup() ?? inSight('.page-scroll')[0]
  next?.focus({ preventScroll: true })
}

/** From the last control, Tab has led to what lies below, or out of the app. It begins anew, or backwards at the end. */
function goRound(isBackwards: boolean) {
  const { activeElement } = document
  if (activeElement === onTop() || !isOnTop(activeElement))
    inSight(stops, onTop())
      .at(isBackwards ? -1 : 0)
      ?.focus()
  // The browser leaves what lies half behind the edge of a strip.
  document.activeElement?.scrollIntoView?.({ block: 'nearest', inline: 'nearest' })
}

/** Every page, sheet, question and drawer takes the focus as it opens, and gives it back. None has to announce itself. */
function passFocus() {
  let known: Element[] = []
  new MutationObserver(() => {
    trail = trail.filter(one => one.isConnected) // or it would hold pages that have closed
    const open = ['page', 'van-popup']
      .flatMap(kind => [...document.getElementsByClassName(kind)])
      .filter(one => !one.matches(`${closed}, .covered`))
    if (!xor(open, known).length) return
    known = open
    regainFocus()
    hideBelow(topPopup())
  }).observe(document, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
}

/** Enter ends their text. A search and a chat send it by themselves. */
const lines = 'input:not([type=search], [type=file], [type=checkbox], [enterkeyhint], [readonly], [disabled])'

/** The keyboard stays for the next text of the page or sheet. After the last it goes, and a sign-in is sent. */
function goToNextText(from: HTMLElement) {
  const all = inSight(`${lines}, textarea:not([disabled])`, topPopup() ?? document)
  const next = all[all.indexOf(from) + 1]
  next?.focus()
  if (next) return next.scrollIntoView?.({ block: 'nearest' })
  from.blur()
  from.closest('form')?.querySelector<HTMLElement>('[type=submit]')?.click()
}

/**
 * An input method ends a word with Enter, drops it with Escape and chooses it with the arrows, which no page is to hear.
 * Safari tells that by the code alone.
 */
function keepInWord(event: KeyboardEvent) {
  if (event.isComposing || event.keyCode === 229) event.stopImmediatePropagation()
}

function press(event: KeyboardEvent) {
  const target = event.target as HTMLElement
  const isText = target.matches('input, textarea')
  if (event.key === 'Tab' || !isText) noteKeys(true) // what else is pressed in a text may come from the screen's keyboard
  if (!inSight('.page.sending')[0]) regainFocus() // a sheet that waits for its answer takes no keys
  if (event.defaultPrevented) return
  if (event.key === 'Tab') return void setTimeout(goRound, 0, event.shiftKey)
  if (isText) {
    if (event.key !== 'Enter' || !target.matches(lines)) return
    event.preventDefault()
    return goToNextText(target)
  }
  const step = !event.altKey && !event.metaKey && steps[event.key] // with these, a browser goes back
  const group = target.closest(groups)
  if (step) return (group ? goOn(group, target, step) : turn(event.key)) && event.preventDefault()
  if (!['Enter', ' '].includes(event.key) || !target.matches(tappable)) return
  event.preventDefault()
  target.click()
}

/** Before a question hears it too: it would close, and then the sheet below it. */
function escape(event: KeyboardEvent) {
  if (event.key !== 'Escape' || !closeTopPopup()) return
  event.preventDefault()
  event.stopPropagation()
}

function remember(target: HTMLElement | null) {
  if (!target || !isOnTop(target)) return // on its way round
  trail = [target, ...trail.filter(one => one !== target)].slice(0, 20)
}

/**
 * Tab has drawn a row aside for its buttons, which a finger finds there. Behind them the row can be read again. A question
 * gives the focus back.
 */
function putBack({ target, relatedTarget: next }: FocusEvent) {
  const row = (target as Element).closest('.van-swipe-cell')
  if (row && !(next as Element | null)?.closest('.van-popup')) row.scrollLeft = 0
}

/** Whoever has a keyboard or a switch in place of touch taps with Enter or the space bar, and goes on with the arrows. */
export function listenToKeys() {
  document.addEventListener('keydown', keepInWord, true)
  document.addEventListener('keydown', escape, true)
  document.addEventListener('keydown', press)
  document.addEventListener('focusin', ({ target }) => remember(target as HTMLElement))
  document.addEventListener('focusout', putBack)
  // An iPhone gives a button that is tapped no focus, but the page or sheet around it.
  document.addEventListener('click', ({ target }) => remember((target as Element).closest(stops)), true)
  document.addEventListener('pointerdown', () => noteKeys(false))
  passFocus()
}
